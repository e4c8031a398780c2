// Whether the person has made a choice in the quiet-hours panel.
import { defineSubscriptions } from '../../core/subscriptions'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'do-not-disturb/dirty?': () => boolean
  }
}

defineSubscriptions({ 'do-not-disturb/dirty?': () => readOrg('doNotDisturbView')?.updated === true })
