// What the conversation lists read, and other screens of a conversation with them.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { ConversationParticipant } from '../../model/conversations/participant'
import type { ShiftSwapConversation } from '../../model/conversations/shiftSwap'
import type { Uuid } from '../../model/schema'
import { readOrg } from '../../state/org/readOrg'
import { conversationCountTypes, sumCounts } from '../../state/unreadCounts'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversations/showing-archive?': () => boolean
    'conversations/tab-name': () => string
    'conversations/conversation-participant': (conversationId: Uuid) => ConversationParticipant | undefined
    'conversations/org-shift-swap-conversation': (conversationId: Uuid) => ShiftSwapConversation | undefined
    /** The other person of a private conversation; null in the user's notes to themselves. */
    'conversations/peer-id': (conversationId: Uuid) => Uuid | null | undefined
    'conversations/org-conversation-title-media-picture': (conversationId: Uuid) => { path: string } | undefined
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
  'conversations/conversation-participant': (_, id) => readOrg('conversationParticipants')?.get(id),
  'conversations/org-shift-swap-conversation': (_, id) => readOrg('shiftSwapConversations')?.get(id),
  'conversations/peer-id': (_, id) => {
    const conversation = read('org-conversation', id)
    if (conversation?.type !== 'private') return undefined
    return [...(conversation.participant_ids ?? [])].find((userId) => userId !== read('auth-user-id')) ?? null
  },
  'conversations/org-conversation-title-media-picture': (_, id) => {
    const conversation = read('org-conversation', id)
    const path =
      conversation?.media_ref?.find(({ type }) => type === 'image')?.path ?? conversation?.conversation_pic_url
    return path ? { path } : undefined
  },
  'conversations/conversation-notification-count': (_, objectId) => countUnread({ objectId }),
  'conversations/total-conversation-notifications': () => countUnread({}),
  'notification-failures/conversation-ids': () => {
    const unread = readOrg('userNotificationsView')?.failures.filter((failure) => !failure.read)
    return new Set(unread?.map(({ details }) => details[1].conversation_id))
  },
})
