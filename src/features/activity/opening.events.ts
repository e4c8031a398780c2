// A tap on an entry marks it read, and opens the conversation or post at the message that the entry is about.
import { onEvent } from '../../core/events'
import type { OrgUserActivityEntry } from '../../model/notifications/activity'
import { getConversationNotificationType } from '../../model/notifications/objectTypes'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import type { NotificationFailure } from '../../state/org/activity'
import { findOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    'notifications/open-entry': [entry: OrgUserActivityEntry]
    'notifications/open-failure': [orgId: Uuid, failure: NotificationFailure]
  }
}

onEvent('notifications/open-entry', (_, { org_id: orgId, notification_timeuuid: id, read, details: [tag, about] }) => {
  const asComments = about.conversation_object_type === 'news-post'
  const place = (tag === 'message' || tag === 'message-reaction') && {
    initialElement: { id: about.message_id, sortKey: about.message_time },
    targetMarker: about.message_time,
  }
  return [
    !read && { dispatch: ['notifications/mark-user-notification-as-read', orgId, id] },
    { dispatch: ['push-conversations-show-messages-view', orgId, about.conversation_id, { asComments, ...place }] },
  ]
})

// A conversation that could not be created does not exist, so its entry opens nothing.
onEvent('notifications/open-failure', ({ state }, orgId, { notification_timeuuid: id, details: [tag, about] }) => {
  const conversation = findRecord(findOrgState(state, orgId)?.conversations, about.conversation_id)
  const asComments = conversation !== undefined && getConversationNotificationType(conversation) === 'news-post'
  return [
    { dispatch: ['notifications/mark-send-failure-as-read', orgId, id] },
    (tag === 'message' || conversation) && {
      dispatch: ['push-conversations-show-messages-view', orgId, about.conversation_id, { asComments }],
    },
  ]
})
