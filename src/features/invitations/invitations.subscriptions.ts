// What the invitation screen shows.
import { defineSubscriptions } from '../../core/subscriptions'
import type { Uuid } from '../../model/schema'
import { readOrg } from '../../state/org/readOrg'
import type { InvitesView } from './invitations'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'manage-invites/view': () => InvitesView | undefined
    /** The person was sent an invitation by e-mail within the last half hour. */
    'org-user-disabled-invite': (userId: Uuid) => boolean
  }
}

defineSubscriptions({
  'manage-invites/view': () => readOrg('manageInvitesView'),
  'org-user-disabled-invite': (_, userId) => readOrg('orgUserDisabledInvites')?.get(userId) === true,
})
