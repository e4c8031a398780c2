// The activity list, with the entries that the client makes itself for what it failed to send.
import * as v from 'valibot'
import {
  boolean,
  closedRecord,
  type Fields,
  type Infer,
  instant,
  keyword,
  record,
  string,
  uuid,
} from '../../model/schema'
import { question, savedAs } from '../spelling'
import { defaultReverseWindowList, windowListOf } from '../windowList/windowList'

export const NotificationFailureSchema = closedRecord({
  /** The client id of the message, or the id of the conversation. */
  notification_timeuuid: uuid,
  notification_time: instant,
  type: savedAs('notifications/type', keyword),
  read: v.nullish(boolean),
  details: v.strictTuple([
    string,
    record({ conversation_id: uuid, conversation_name: string, message_body: v.nullish(string) }),
  ]),
})
export type NotificationFailure = Infer<typeof NotificationFailureSchema>

export const activityBranches = {
  userNotificationsView: closedRecord({
    windowList: windowListOf({ sortKey: instant, item: v.unknown() }),
    failures: v.array(NotificationFailureSchema),
  }),
  doNotDisturbView: closedRecord({ updated: question(boolean) }),
}

export const defaultActivityBranches: Fields<typeof activityBranches> = {
  userNotificationsView: { windowList: defaultReverseWindowList, failures: [] },
  doNotDisturbView: { updated: false },
}
