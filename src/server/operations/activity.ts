// The user's activity list, newest first, and the marks on its entries. An entry's id is its `notification_timeuuid`.
import {
  ActivityNotificationsResponseSchema,
  type ActivityPageQuerySchema,
  type MarkReadBeforeSchema,
  type MarkReadByIdsSchema,
  type OneActivitySchema,
  SingleActivityResponseSchema,
} from '../../model/api/activity'
import type { Infer, Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { oneOrNone, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

type ToMark = Sendable<typeof MarkReadByIdsSchema> | Sendable<typeof MarkReadBeforeSchema>
type Entries = OfOrgUser & { notificationIds: readonly Uuid[] }
type Entry = OfOrgUser & { notificationId: Uuid }

const entries = pageIn('notification/values', ActivityNotificationsResponseSchema)

function mark(user: OfOrgUser, as: 'read' | 'unread', body: ToMark) {
  return request('POST', belowOrgUser(user, path`activity-notifications/${as}`), { body }).then(entries)
}

function changeMute(entry: Entry, action: 'mute' | 'unmute') {
  return request('POST', belowOrgUser(entry, path`activity-notifications/${action}`), {
    body: { 'notification-timeuuid': entry.notificationId } satisfies Sendable<typeof OneActivitySchema>,
  }).then(oneOrNone(SingleActivityResponseSchema))
}

export const activityOperations = {
  'get-auth-org-user-activity-notifications': ({
    query,
    ...user
  }: OfOrgUser & { query: Infer<typeof ActivityPageQuerySchema> }) =>
    request('GET', belowOrgUser(user, path`activity-notifications`), { query }).then(entries),

  /** Marks the entry `before` and all older ones. */
  'mark-all-auth-org-user-activity-notifications-as-read': ({ before, ...user }: OfOrgUser & { before: Uuid | null }) =>
    mark(user, 'read', { before }),

  'mark-auth-org-user-activity-notifications-as-read': ({ notificationIds, ...user }: Entries) =>
    mark(user, 'read', { 'notification-ids': notificationIds }),

  'mark-auth-org-user-activity-notifications-as-unread': ({ notificationIds, ...user }: Entries) =>
    mark(user, 'unread', { 'notification-ids': notificationIds }),

  'mute-auth-org-user-activity-notification': (entry: Entry) => changeMute(entry, 'mute'),

  'unmute-auth-org-user-activity-notification': (entry: Entry) => changeMute(entry, 'unmute'),
}
