// Unread counts, kept per user and object.
import type { ConversationParticipant } from '../src/model/conversations/participant'
import type { UserNotificationUpdate } from '../src/model/notifications/countUpdate'
import type { NotificationObjectType } from '../src/model/notifications/objectTypes'
import type { UserNotification } from '../src/model/people/user'
import type { Uuid } from '../src/model/schema'
import type { Data } from './data'

function toUpdate({ user_id, ...count }: UserNotification): UserNotificationUpdate {
  return { notification_user_id: user_id, ...count }
}

/** Adds one to a count that the participant has for their conversation. */
export function raiseCount(
  data: Data,
  { org_id, participant_id: user_id, conversation_id: object_id }: ConversationParticipant,
  object_type: NotificationObjectType,
): UserNotificationUpdate {
  const known = data.counts.find(
    (count) => count.user_id === user_id && count.object_id === object_id && count.object_type === object_type,
  )
  const count = known ?? { user_id, org_id, object_type, object_id, notification_count: 0 }
  if (!known) data.counts.push(count)
  count.notification_count++
  return toUpdate(count)
}

export function clearCounts(
  data: Data,
  userId: Uuid,
  isMeant: (count: UserNotification) => boolean,
): UserNotificationUpdate[] {
  const cleared = data.counts.filter((count) => count.user_id === userId && isMeant(count))
  data.counts = data.counts.filter((count) => !cleared.includes(count))
  return cleared.map((count) => toUpdate({ ...count, notification_count: 0 }))
}
