// Unread counts and the activity list.
import * as v from 'valibot'
import {
  ActivityPageQuerySchema,
  MarkReadBeforeSchema,
  MarkReadByIdsSchema,
  OneActivitySchema,
} from '../../src/model/api/activity'
import type { OrgUserActivityEntry } from '../../src/model/notifications/activity'
import { getObjectTypeGroup, NotificationObjectTypeSchema } from '../../src/model/notifications/objectTypes'
import type { UserNotification } from '../../src/model/people/user'
import { record, type Uuid, uuid } from '../../src/model/schema'
import { recount, sendEntries, setMute } from '../activity'
import { clearCounts, getCounts } from '../counts'
import { check, refuse } from '../http'
import { getPageByIds } from '../paging'
import { enterConversation, inOrg, type OrgCall, type SignedInCall, signedIn } from '../routing'

/**
 * Path parameters are plain strings. The check makes sure that `type` is a known one before its
 * group is looked up.
 */
const CountPathSchema = record({ orgId: uuid, type: NotificationObjectTypeSchema, objectId: uuid })

/** The activity entries behind a cleared count lose their badge, but stay unread. */
function clear({ data, me, send }: SignedInCall, isMeant: (count: UserNotification) => boolean): void {
  const updates = clearCounts(data, me, isMeant)
  const ids = updates
    .filter(({ object_type }) => object_type === 'conversation-activity')
    .map(({ object_id }) => object_id)
  // For this type of count `object_id` is a conversation, so all of the caller's entries in it
  // lose the badge. If they kept it, cleared entries could count again at the next mention.
  for (const entry of data.activity)
    if (entry.user_id === me && ids.includes(entry.conversation_id)) entry.has_badge = false
  // If no count was cleared, the sockets hear nothing.
  if (updates.length > 0) send(me, ['user-notifications-updated', updates])
}

/**
 * Every lookup of an entry starts from this list, so the id of another person's entry, or of one
 * in another org, ends in the 404 of `getEntry`.
 */
function getEntries({ data, org, me }: OrgCall): OrgUserActivityEntry[] {
  return data.activity.filter(({ org_id, user_id }) => org_id === org.id && user_id === me)
}

function getEntry(call: OrgCall, id: Uuid): OrgUserActivityEntry {
  return getEntries(call).find((entry) => entry.notification_timeuuid === id) ?? refuse(404, 'No such entry')
}

/**
 * Sets `read` and `has_badge` as opposites, so marking as unread also gives the badge back to an
 * entry that lost it when its count was cleared. The recount has to follow the change of the
 * flags. The entries themselves go out in any case, the counts only if there are some.
 */
function mark(call: OrgCall, entries: OrgUserActivityEntry[], read: boolean) {
  for (const entry of entries) Object.assign(entry, { read, has_badge: !read })
  const counts = recount(call.data, entries)
  sendEntries(call, entries)
  if (counts.length > 0) call.send(call.me, ['user-notifications-updated', counts])
  return { 'notification/values': entries, 'notification/counts': counts }
}

function mute(call: OrgCall, all: boolean) {
  const entry = getEntry(call, call.body(OneActivitySchema)['notification-timeuuid'])
  const { participant } = enterConversation(call, entry.conversation_id)
  // Only `all` is replaced; the participant's other mute settings are carried over. The mute
  // belongs to the conversation, and the entry serves just to find it.
  setMute(call, participant, { ...participant.mute, all })
  return { notification: entry, 'conversation-participant': participant }
}

export const notificationRoutes = [
  ...signedIn({
    'GET users/:me/notifications': ({ data, me }) => getCounts(data, me),
    'POST users/:me/notifications/clear-all': (call) => clear(call, () => true),

    'POST users/:me/notifications/:orgId/:type/:objectId'(call) {
      const { orgId, type, objectId } = check(CountPathSchema, call.params)
      // A 'group' count is cleared alone. For other types, all the types of the same group go
      // together.
      const types: readonly string[] = type === 'group' ? [type] : getObjectTypeGroup(type)
      clear(
        call,
        (count) => count.org_id === orgId && count.object_id === objectId && types.includes(count.object_type),
      )
    },
  }),

  ...inOrg({
    'GET org-users/:me/activity-notifications'(call) {
      const page = getPageByIds(
        getEntries(call),
        (entry) => [entry.notification_timeuuid, entry.notification_time],
        call.query(ActivityPageQuerySchema),
      )
      return { 'notification/values': page }
    },

    'POST org-users/:me/activity-notifications/read'(call) {
      // The body has one of two forms, a list of ids or a limit, and the presence of the key tells
      // them apart.
      const request = call.body(v.union([MarkReadByIdsSchema, MarkReadBeforeSchema]))
      // The ids are all looked up before `mark` starts, so one unknown id refuses the request and
      // changes nothing.
      if ('notification-ids' in request)
        return mark(
          call,
          request['notification-ids'].map((id) => getEntry(call, id)),
          true,
        )
      // `before` may be null, which leaves `until` null and so selects all unread entries.
      const until = request.before && getEntry(call, request.before).notification_time
      // The limit is inclusive: with entries at times 1, 2 and 3, naming the one at 2 marks 1 and
      // 2. Entries already read are left out, so they are not sent again.
      const unread = getEntries(call).filter((entry) => !entry.read && (!until || entry.notification_time <= until))
      return mark(call, unread, true)
    },

    'POST org-users/:me/activity-notifications/unread'(call) {
      const entries = call.body(MarkReadByIdsSchema)['notification-ids'].map((id) => getEntry(call, id))
      return mark(call, entries, false)
    },

    'POST org-users/:me/activity-notifications/mute': (call) => mute(call, true),
    'POST org-users/:me/activity-notifications/unmute': (call) => mute(call, false),
  }),
]
