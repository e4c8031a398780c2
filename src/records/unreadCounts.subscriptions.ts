// What badges show: the sums of unread counts, and whether the activity list holds anything unread.
import { defineSubscriptions, read, selectPart } from '../core/subscriptions'
import type { NotificationObjectType } from '../model/notifications/objectTypes'
import type { Uuid } from '../model/schema'
import { readOrg } from '../state/org/readOrg'
import { conversationCountTypes, getBadgeCount, type NotificationCounts, sumCounts } from '../state/unreadCounts'

type Types = NotificationObjectType | readonly NotificationObjectType[]

declare module '../core/subscriptions' {
  interface Subscriptions {
    /** Without the orgs whose records could not be read, because nobody can go and see what waits there. */
    'auth-users/notifications': () => NotificationCounts
    /** The number on the app's icon. No view shows it, but an org's tab settings may name it for a badge. */
    'app-badge-count': () => number
    'org-total-notifications': () => Record<Uuid, number>
    'total-other-org-notification-counts': () => number
    /** In the selected org: of one object, or of all objects of the types. */
    'auth-users/object-notification-count': (types: Types, objectId?: Uuid) => number
    'auth-users/total-object-type-notification-count': (types: Types) => number
    'notifications/total-activity-notifications': () => number
    /** The entries of the activity list. */
    'unread-notification-count': () => number
    /** No view shows it, but an org's tab settings may name it for a badge. */
    'any-unread-notifications?': () => boolean
    /** Something could not be sent in the selected org, and the user has not marked that as read. */
    'unread-notification-failures?': () => boolean
    /** All that waits outside this conversation, in any org. */
    'org-other-conv-notifications': (conversationId: Uuid) => number
  }
}

const readCounts = selectPart(({ state }) => state.userNotifications)

defineSubscriptions({
  'auth-users/notifications': () => {
    const orgs = read('orgs')
    return Object.fromEntries(Object.entries(readCounts()).filter(([orgId]) => orgs[orgId]))
  },
  'app-badge-count': () => getBadgeCount(read('auth-users/notifications')),
  'org-total-notifications': () => {
    const counts = read('auth-users/notifications')
    return Object.fromEntries(Object.keys(counts).map((orgId) => [orgId, sumCounts(counts, { orgId })]))
  },
  'total-other-org-notification-counts': () =>
    sumCounts(read('auth-users/notifications')) - (read('org-total-notifications')[read('selected-org-id') ?? ''] ?? 0),
  'auth-users/object-notification-count': (_, types, objectId) =>
    sumCounts(read('auth-users/notifications'), {
      orgId: read('selected-org-id') ?? '',
      types: [types].flat(),
      objectId,
    }),
  'auth-users/total-object-type-notification-count': (_, types) => read('auth-users/object-notification-count', types),
  'notifications/total-activity-notifications': () =>
    read('auth-users/total-object-type-notification-count', 'conversation-activity'),
  'unread-notification-count': () =>
    readOrg('userNotificationsView')?.windowList.showing.filter(({ item }) => !item.read).length ?? 0,
  'any-unread-notifications?': () => read('unread-notification-count') > 0 || read('unread-notification-failures?'),
  'unread-notification-failures?': () => readOrg('userNotificationsView')?.failures.some(({ read }) => !read) === true,
  'org-other-conv-notifications': (_, objectId) => {
    const counts = read('auth-users/notifications')
    return sumCounts(counts) - sumCounts(counts, { types: [...conversationCountTypes, 'news-post'], objectId })
  },
})
