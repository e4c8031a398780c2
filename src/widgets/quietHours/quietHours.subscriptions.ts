// Whether the person has made a choice in the quiet-hours panel, and whether alerts may come now.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isWithinNotificationWindow } from '../../model/people/doNotDisturb'
import type { Uuid } from '../../model/schema'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'do-not-disturb/dirty?': () => boolean
    // For badges that an org's tab settings name. Views ask the clock as well.
    'do-not-disturb/within-notification-window?': () => boolean
    'do-not-disturb/within-notification-window-of-org-user?': (userId: Uuid) => boolean
  }
}

defineSubscriptions({
  'do-not-disturb/dirty?': () => readOrg('doNotDisturbView')?.updated === true,
  'do-not-disturb/within-notification-window?': () =>
    isWithinNotificationWindow(new Date(), read('auth-org-user-profile') ?? {}),
  'do-not-disturb/within-notification-window-of-org-user?': (_, userId) =>
    isWithinNotificationWindow(new Date(), read('org-user', userId) ?? {}),
})
