// What the conversation lists read.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Uuid } from '../../model/schema'
import { readOrg } from '../../state/org/readOrg'
import { conversationCountTypes, sumCounts } from '../../state/unreadCounts'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversations/showing-archive?': () => boolean
    'conversations/tab-name': () => string
    'conversations/conversation-notification-count': (conversationId: Uuid) => number
    'conversations/total-conversation-notifications': () => number
    'notification-failures/conversation-ids': () => ReadonlySet<Uuid>
  }
}

function countUnread(selection: { objectId?: Uuid }): number {
  const orgId = read('selected-org-id')
  return orgId === null
    ? 0
    : sumCounts(read('auth-users/notifications'), { orgId, types: conversationCountTypes, ...selection })
}

defineSubscriptions({
  'conversations/showing-archive?': () => readOrg('conversationsTab')?.activeView === 'archived-conversations-view',
  'conversations/tab-name': () => (read('conversations/showing-archive?') ? 'Archive' : 'Tolks'),
  'conversations/conversation-notification-count': (_, objectId) => countUnread({ objectId }),
  'conversations/total-conversation-notifications': () => countUnread({}),
  'notification-failures/conversation-ids': () => {
    const unread = readOrg('userNotificationsView')?.failures.filter((failure) => !failure.read)
    return new Set(unread?.map(({ details }) => details[1].conversation_id))
  },
})
