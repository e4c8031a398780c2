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

/**
 * Goes through the counts of all users. An object without a stored count is simply absent from the
 * result, since `changeCount` keeps none at zero.
 */
export function getCounts(data: Data, userId: Uuid): UserNotification[] {
  return [...data.counts.values()].filter(({ user_id }) => user_id === userId)
}

type CountKey = Pick<UserNotification, 'org_id' | 'user_id' | 'object_id'> & { object_type: NotificationObjectType }

/**
 * `change` receives 0 where nothing is stored. Lowering a count of 1 by one deletes the entry, yet
 * the returned update still says 0, so that a client can be told of it.
 */
export function changeCount(data: Data, key: CountKey, change: (count: number) => number): UserNotificationUpdate {
  // The org is stored in the count but is no part of this id. `clearCounts` compares the fields of
  // the count, and uses the id only to delete.
  const id = `${key.user_id} ${key.object_type} ${key.object_id}`
  const count = { ...key, notification_count: change(data.counts.get(id)?.notification_count ?? 0) }
  if (count.notification_count > 0) data.counts.set(id, count)
  else data.counts.delete(id)
  return toUpdate(count)
}

/** Adds one to a count that the participant has for their conversation, or for another object. */
export function raiseCount(
  data: Data,
  { org_id, participant_id: user_id, conversation_id }: ConversationParticipant,
  object_type: NotificationObjectType,
  object_id = conversation_id,
): UserNotificationUpdate {
  return changeCount(data, { org_id, user_id, object_type, object_id }, (count) => count + 1)
}

export function clearCounts(
  data: Data,
  userId: Uuid,
  isMeant: (count: UserNotification) => boolean,
): UserNotificationUpdate[] {
  // Copied into an array first, because the entries are still needed for the updates after they
  // have left the map. Where nothing matches, the result is an empty list.
  const cleared = [...data.counts].filter(([, count]) => count.user_id === userId && isMeant(count))
  for (const [id] of cleared) data.counts.delete(id)
  return cleared.map(([, count]) => toUpdate({ ...count, notification_count: 0 }))
}
