// Unread counts and the activity list.
import * as v from 'valibot'
import { getObjectTypeGroup, NotificationObjectTypeSchema } from '../../src/model/notifications/objectTypes'
import { record, uuid } from '../../src/model/schema'
import { clearCounts } from '../counts'
import { check, refuse } from '../http'
import { getPage, limitText } from '../paging'
import { inOrg, signedIn } from '../routing'

const CountPathSchema = record({ orgId: uuid, type: NotificationObjectTypeSchema, objectId: uuid })
const ActivityPageSchema = record({ limit: limitText, after: v.optional(uuid), before: v.optional(uuid) })

export const notificationRoutes = [
  ...signedIn({
    'GET users/:me/notifications': ({ data, me }) => data.counts.filter(({ user_id }) => user_id === me),

    'POST users/:me/notifications/:orgId/:type/:objectId'({ data, me, params, send }) {
      const { orgId, type, objectId } = check(CountPathSchema, params)
      const types: readonly string[] = type === 'group' ? [type] : getObjectTypeGroup(type)
      const updates = clearCounts(
        data,
        me,
        (count) => count.org_id === orgId && count.object_id === objectId && types.includes(count.object_type),
      )
      if (updates.length > 0) send(me, ['user-notifications-updated', updates])
    },
  }),

  ...inOrg({
    'GET org-users/:me/activity-notifications'({ data, org, me, query }) {
      const { limit = 10, ...cursors } = query(ActivityPageSchema)
      const entries = data.activity.filter(({ org_id, user_id }) => org_id === org.id && user_id === me)
      const getTime = (id: string) =>
        entries.find((entry) => entry.notification_timeuuid === id)?.notification_time ?? refuse(404, 'No such entry')
      const [after, before] = [cursors.after, cursors.before].map((id) => (id ? getTime(id) : undefined))
      return { 'notification/values': getPage(entries, (entry) => entry.notification_time, { limit, after, before }) }
    },
  }),
]
