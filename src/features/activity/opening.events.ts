// A tap on an entry marks it read, and opens the conversation or post at the message that the entry is about.
import { onEvent, onOpening } from '../../core/events'
import type { OrgUserActivityEntry } from '../../model/notifications/activity'
import { getConversationNotificationType, type NotificationObjectType } from '../../model/notifications/objectTypes'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import type { NotificationFailure } from '../../state/org/activity'
import { findOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    'notifications/open-entry': [entry: OrgUserActivityEntry]
    'notifications/open-failure': [orgId: Uuid, failure: NotificationFailure]
    /** A post opens at its comments. The time and the id are those of the message to show first. */
    'notifications/push-activity-notification-show-object-view': [
      orgId: Uuid,
      conversationId: Uuid,
      objectType?: NotificationObjectType | undefined,
      messageTime?: Date | undefined,
      messageId?: Uuid | undefined,
    ]
  }
}

const open = 'notifications/push-activity-notification-show-object-view'

onOpening(open, (_, orgId, conversationId, objectType, targetMarker, id) => ({
  dispatch: [
    'push-conversations-show-messages-view',
    orgId,
    conversationId,
    {
      asComments: objectType === 'news-post',
      ...(targetMarker && id && { initialElement: { id, sortKey: targetMarker }, targetMarker }),
    },
  ],
}))

onEvent('notifications/open-entry', (_, { org_id: orgId, notification_timeuuid: id, read, details: [tag, about] }) => {
  const { conversation_id: conversationId, conversation_object_type: objectType } = about
  const message = tag === 'message' || tag === 'message-reaction' ? about : undefined
  return [
    !read && { dispatch: ['notifications/mark-user-notification-as-read', orgId, id] },
    { dispatch: [open, orgId, conversationId, objectType, message?.message_time, message?.message_id] },
  ]
})

// A conversation that could not be created does not exist, so its entry opens nothing.
onEvent('notifications/open-failure', ({ state }, orgId, { notification_timeuuid: id, details: [tag, about] }) => {
  const conversation = findRecord(findOrgState(state, orgId)?.conversations, about.conversation_id)
  const objectType = conversation && getConversationNotificationType(conversation)
  return [
    { dispatch: ['notifications/mark-send-failure-as-read', orgId, id] },
    (tag === 'message' || conversation) && { dispatch: [open, orgId, about.conversation_id, objectType] },
  ]
})
