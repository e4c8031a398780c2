// Listing a person's activity, and marking its entries.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { ConversationParticipantSchema } from '../conversations/participant'
import { extend, merge, partial, pick } from '../derive'
import { OrgUserActivityEntrySchema } from '../notifications/activity'
import { UserNotificationsUpdatedSchema, UserNotificationUpdateSchema } from '../notifications/countUpdate'
import { closedRecord, type Infer, integer, oneOf, record, uuid } from '../schema'
import { authenticatedParams, OrgUserPathParamsSchema } from './request'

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

const CallerSchema = authenticatedParams(OrgUserPathParamsSchema)

export const MarkReadParamsSchema = oneOf((input) => (isObject(input) && 'before' in input ? 'before' : 'byIds'), {
  before: merge(MarkReadBeforeSchema, CallerSchema),
  byIds: merge(MarkReadByIdsSchema, CallerSchema),
})

export const OneActivityParamsSchema = merge(OneActivitySchema, CallerSchema)

export const ConversationActivityKeySchema = pick(OrgUserActivityEntrySchema, ['org_id', 'user_id', 'conversation_id'])

export const ConversationActivityValueSchema = record({
  'notification/value': OrgUserActivityEntrySchema,
  'notification/count': extend(UserNotificationUpdateSchema, { object_type: v.literal('conversation-activity') }),
})
