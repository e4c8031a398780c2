// What the conversation lists read.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Uuid } from '../../model/schema'
import { findSearchText } from '../../state/org/conversationLists'
import { readOrg } from '../../state/org/readOrg'
import { conversationCountTypes } from '../../state/unreadCounts'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversations/showing-archive?': () => boolean
    'conversations/tab-name': () => string | { icon: string; text: string }
    'conversations/search-filter': () => string | undefined
    'conversations/conversation-notification-count': (conversationId: Uuid) => number
    'conversations/total-conversation-notifications': () => number
    'notification-failures/conversation-ids': () => ReadonlySet<Uuid>
  }
}

defineSubscriptions({
  'conversations/showing-archive?': () => readOrg('conversationsTab')?.activeView === 'archived-conversations-view',
  'conversations/search-filter': () => findSearchText(readOrg('conversationsSearchView')),
  'conversations/tab-name': () => {
    if (read('conversations/search-filter') !== undefined) return { icon: 'search', text: 'Search' }
    return read('conversations/showing-archive?') ? 'Archive' : 'Tolks'
  },
  'conversations/conversation-notification-count': (_, conversationId) =>
    read('auth-users/object-notification-count', conversationCountTypes, conversationId),
  'conversations/total-conversation-notifications': () =>
    read('auth-users/total-object-type-notification-count', conversationCountTypes),
  'notification-failures/conversation-ids': () => {
    const unread = readOrg('userNotificationsView')?.failures.filter((failure) => !failure.read)
    return new Set(unread?.map(({ details }) => details[1].conversation_id))
  },
})
