// Marks a conversation as read as a whole. Announcements count as unread until this is done.
import { onEvent } from '../core/events'
import type { ConversationParticipantMarkAsReadResponse } from '../model/api/conversations'
import type { ConversationWithRelated } from '../model/conversations/conversation'
import type { Uuid } from '../model/schema'
import { findPost } from '../state/org/feeds'
import { findOrgState } from '../state/org/orgState'
import type { NotificationCounts } from '../state/unreadCounts'

declare module '../core/events' {
  interface Events {
    'conversations/mark-as-read': [orgId: Uuid, conversationId: Uuid]
    'conversations/rx-mark-as-read': [
      orgId: Uuid,
      conversationId: Uuid,
      whenAsked: NotificationCounts,
      reply: ConversationParticipantMarkAsReadResponse,
    ]
    /** Asks the service whether these posts have been read. No frame tells of that. */
    'conversations/check-read': [orgId: Uuid, conversationIds: Uuid[], failures?: number]
    'conversations/rx-check-read': [orgId: Uuid, bundles: ConversationWithRelated[]]
  }
}

onEvent('conversations/mark-as-read', ({ state }, orgId, conversationId) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  return {
    api: {
      operation: 'mark-conversation-as-read',
      params: { orgId, conversationId, userId },
      about: conversationId,
      ok: ['conversations/rx-mark-as-read', orgId, conversationId, state.userNotifications],
      recheck: ['conversations/check-read', orgId, [conversationId]],
    },
  }
})

// The reply's copy of the post is not used: the post may have been changed or deleted while the reply was on its way.
onEvent('conversations/rx-mark-as-read', (_, orgId, conversationId, whenAsked, { value }) => ({
  dispatchAll: [
    ['newsfeed/show-post-as-read', orgId, conversationId],
    ['notifications/rx-counts-in-reply', whenAsked, value.user_notifications_updated],
  ],
}))

// The count of failures begins at one, so that none shows a notice: the user did not ask for this.
onEvent('conversations/check-read', ({ state }, orgId, ids, failures = 1) => {
  if (orgId !== state.selectedOrgId) return undefined
  const isRead = (id: Uuid) => findPost(findOrgState(state, orgId), id)?.participant_read
  // One list may know already what the others do not.
  if (ids.every(isRead)) return { dispatchAll: ids.map((id) => ['newsfeed/show-post-as-read', orgId, id]) }
  return {
    api: {
      operation: 'get-conversations-in-org',
      params: { orgId, conversationIds: ids },
      ok: ['conversations/rx-check-read', orgId],
      fail: ['retry-after-failure', ['conversations/check-read', orgId, ids], failures],
    },
  }
})

onEvent('conversations/rx-check-read', (_, orgId, bundles) => ({
  dispatchAll: bundles
    .filter(({ conversation_participant: own }) => own?.participant_read)
    .map(({ conversation }) => ['newsfeed/show-post-as-read', orgId, conversation.id]),
}))
