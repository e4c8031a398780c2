// Marks a conversation as read as a whole. Announcements count as unread until this is done.
import { onEvent } from '../core/events'
import type { ConversationParticipantMarkAsReadResponse } from '../model/api/conversations'
import type { Uuid } from '../model/schema'
import { updatePost } from '../state/org/feeds'
import { updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'conversations/mark-as-read': [orgId: Uuid, conversationId: Uuid]
    'conversations/rx-mark-as-read': [
      orgId: Uuid,
      conversationId: Uuid,
      reply: ConversationParticipantMarkAsReadResponse,
    ]
  }
}

onEvent('conversations/mark-as-read', ({ state }, orgId, conversationId) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  return {
    api: {
      operation: 'mark-conversation-as-read',
      params: { orgId, conversationId, userId },
      ok: ['conversations/rx-mark-as-read', orgId, conversationId],
    },
  }
})

onEvent('conversations/rx-mark-as-read', ({ state }, orgId, conversationId, { value }) => ({
  state: updateOrgState(state, orgId, (org) =>
    updatePost(org, conversationId, (post) => ({ ...post, participant_read: true })),
  ),
  dispatch: ['user-notifications-updated', value.user_notifications_updated],
}))
