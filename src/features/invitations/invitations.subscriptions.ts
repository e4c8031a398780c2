// What the invitation screen shows.
import { defineSubscriptions } from '../../core/subscriptions'
import { readOrg } from '../../state/org/readOrg'
import type { InvitesView } from './invitations'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'manage-invites/view': () => InvitesView | undefined
  }
}

defineSubscriptions({ 'manage-invites/view': () => readOrg('manageInvitesView') })
