// Marks a conversation as read as a whole. Announcements count as unread until this is done.
import { onEvent } from '../core/events'
import type { ConversationParticipantMarkAsReadResponse } from '../model/api/conversations'
import type { Uuid } from '../model/schema'

declare module '../core/events' {
  interface Events {
    'conversations/mark-as-read': [orgId: Uuid, conversationId: Uuid]
    'conversations/rx-mark-as-read': [reply: ConversationParticipantMarkAsReadResponse]
  }
}

onEvent('conversations/mark-as-read', ({ state }, orgId, conversationId) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  return {
    api: {
      operation: 'mark-conversation-as-read',
      params: { orgId, conversationId, userId },
      ok: ['conversations/rx-mark-as-read'],
    },
  }
})

onEvent('conversations/rx-mark-as-read', (_, { value }) => {
  const posts = value.participant_feed_posts.filter(({ feed_tag }) => feed_tag !== 'messages')
  const [post] = posts
  return [
    post && { dispatch: ['newsfeed/rx-live-post', post, posts.map(({ feed_tag }) => feed_tag)] },
    { dispatch: ['user-notifications-updated', value.user_notifications_updated] },
  ]
})
