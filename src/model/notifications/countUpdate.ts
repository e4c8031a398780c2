// A changed unread count, as replies and the live stream report it.
import * as v from 'valibot'
import { type Infer, integer, record, string, uuid } from '../schema'

export const UserNotificationUpdateSchema = record({
  notification_user_id: uuid,
  org_id: uuid,
  object_id: uuid,
  object_type: string,
  notification_count: v.nullable(integer),
})
export type UserNotificationUpdate = Infer<typeof UserNotificationUpdateSchema>

export const UserNotificationsUpdatedSchema = v.array(UserNotificationUpdateSchema)
