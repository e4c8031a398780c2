// Listing a person's activity, and marking its entries.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { ConversationParticipantSchema } from '../conversations/participant'
import { partial } from '../derive'
import { OrgUserActivityEntrySchema } from '../notifications/activity'
import { UserNotificationsUpdatedSchema } from '../notifications/countUpdate'
import { closedRecord, type Infer, integer, oneOf, record, uuid } from '../schema'

export const ActivityNotificationsResponseSchema = record({
  'notification/values': v.array(OrgUserActivityEntrySchema),
  'notification/counts': v.optional(UserNotificationsUpdatedSchema),
})
export type ActivityNotificationsResponse = Infer<typeof ActivityNotificationsResponseSchema>

export const SingleActivityResponseSchema = oneOf(
  (input) => (isObject(input) && Object.keys(input).length === 0 ? 'empty' : 'entry'),
  {
    empty: closedRecord({}),
    entry: record({
      notification: OrgUserActivityEntrySchema,
      'conversation-participant': ConversationParticipantSchema,
    }),
  },
)
export type SingleActivityResponse = Infer<typeof SingleActivityResponseSchema>

export const ActivityPageQuerySchema = partial(record({ limit: integer, after: uuid, before: uuid }))

export const MarkReadBeforeSchema = record({ before: v.nullable(uuid) })
export const MarkReadByIdsSchema = record({ 'notification-ids': v.array(uuid) })
export const OneActivitySchema = record({ 'notification-timeuuid': uuid })
