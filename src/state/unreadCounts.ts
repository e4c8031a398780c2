// The unread counts, by org, object type and object. A negative count is none.
import * as v from 'valibot'
import { Dict } from '../core/dict'
import { extend } from '../model/derive'
import { type NotificationObjectType, NotificationObjectTypeSchema } from '../model/notifications/objectTypes'
import { type UserNotification, UserNotificationSchema } from '../model/people/user'
import { dictOf, type Infer, instant, mapOf, type Uuid, uuid } from '../model/schema'

export const NotificationCountsSchema = mapOf(
  uuid,
  mapOf(NotificationObjectTypeSchema, v.nullable(dictOf(uuid, UserNotificationSchema))),
)
export type NotificationCounts = Infer<typeof NotificationCountsSchema>

/** A count that was cleared here, as it was before. */
export const ClearedCountSchema = extend(UserNotificationSchema, {
  /** When somebody else had last written in the conversation, if its row told that. */
  lastNews: v.optional(instant),
})
export type ClearedCount = Infer<typeof ClearedCountSchema>

/** The types that count for a conversation in the lists. */
export const conversationCountTypes = ['conversation', 'conversation-throttled'] as const

/** In place of an object's id: every object of the type. */
export const allIds = 'mg-webui.handlers.fetch/all-ids'

function withCount(
  counts: NotificationCounts,
  [orgId, type, objectId]: [Uuid, NotificationObjectType, Uuid],
  count: UserNotification | undefined,
): NotificationCounts {
  const ofType = counts[orgId]?.[type] ?? Dict.empty<UserNotification>()
  const changed = ofType.set(objectId, count)
  return changed === ofType ? counts : { ...counts, [orgId]: { ...counts[orgId], [type]: changed } }
}

/** Counts of a type that this client does not know could never be cleared, and are left out. */
export function withCounts(counts: NotificationCounts, received: readonly UserNotification[]): NotificationCounts {
  return received.reduce((all, count) => {
    const { org_id, object_type, object_id } = count
    return v.is(NotificationObjectTypeSchema, object_type)
      ? withCount(all, [org_id, object_type, object_id], count)
      : all
  }, counts)
}

export function withoutCounts(
  counts: NotificationCounts,
  orgId: Uuid,
  types: readonly NotificationObjectType[],
  objectId: Uuid,
): NotificationCounts {
  return types.reduce((all, type) => withCount(all, [orgId, type, objectId], undefined), counts)
}

export function getCountedIds(
  counts: NotificationCounts,
  orgId: Uuid,
  types: readonly NotificationObjectType[],
): Uuid[] {
  return [...new Set(types.flatMap((type) => [...(counts[orgId]?.[type]?.keys() ?? [])]))]
}

function listCounts(counts: NotificationCounts): ReadonlySet<UserNotification> {
  const byObject = Object.values(counts).flatMap((byType = {}) => Object.values(byType))
  return new Set(byObject.flatMap((ofType) => [...(ofType?.values() ?? [])]))
}

/** The counts that came, changed or were cleared between the two. A changed one follows after its earlier self at zero. */
export function getChangedCounts(earlier: NotificationCounts, later: NotificationCounts): UserNotification[] {
  const [before, after] = [listCounts(earlier), listCounts(later)]
  const gone = [...before].filter((count) => !after.has(count)).map((count) => ({ ...count, notification_count: 0 }))
  return [...gone, ...[...after].filter((count) => !before.has(count))]
}

interface Selection {
  orgId?: Uuid
  types?: readonly NotificationObjectType[]
  objectId?: Uuid | undefined
}

/** The counts that match; what the selection leaves open matches all. */
export function selectCounts(counts: NotificationCounts, { orgId, types, objectId }: Selection): UserNotification[] {
  return (orgId === undefined ? Object.values(counts) : [counts[orgId]])
    .flatMap((byType = {}) => (types ? types.map((type) => byType[type]) : Object.values(byType)))
    .flatMap((byObject) => (objectId === undefined ? [...(byObject?.values() ?? [])] : (byObject?.get(objectId) ?? [])))
}

export function sumCounts(counts: NotificationCounts, selection: Selection = {}): number {
  return selectCounts(counts, selection).reduce((sum, count) => sum + Math.max(0, count.notification_count), 0)
}

/** The counts that a badge shows. */
export function getUnread(counts: NotificationCounts, selection: Selection): UserNotification[] {
  return selectCounts(counts, selection).filter((count) => count.notification_count > 0)
}

/** The number on the app's icon. */
export function getBadgeCount(counts: NotificationCounts): number {
  return sumCounts(counts, { types: [...conversationCountTypes, 'announcement'] })
}
