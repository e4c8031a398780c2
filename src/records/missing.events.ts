// What becomes of people, groups and conversations that the service was asked for by their ids and does not have.
import { type AppEvent, onEvent } from '../core/events'
import type { Missing } from '../model/api/partlyRead'
import type { NotificationObjectType } from '../model/notifications/objectTypes'
import { asStale, findRecord } from '../state/cache'
import { type OrgState, updateOrgState } from '../state/org/orgState'
import { toGonePerson, withOrgUsers } from '../state/org/people'
import { getUnread } from '../state/unreadCounts'

declare module '../core/events' {
  interface Events {
    'records/rx-missing': Missing
  }
}

onEvent('records/rx-missing', ({ state, now }, orgId, kind, ids) => {
  if (kind === 'orgUsers') {
    // Nobody is gone who can ask.
    const others = ids.filter((id) => id !== state.user.authUser?.id)
    const toGone = (org: OrgState) => others.map((id) => toGonePerson(orgId, id, findRecord(org.orgUsers, id)))
    const gone = updateOrgState(state, orgId, (org) => withOrgUsers(org, toGone(org), now))
    // The service may have lacked them for a moment only, so whoever needs them asks again.
    return { state: updateOrgState(gone, orgId, ({ orgUsers }) => ({ orgUsers: asStale(orgUsers, others) })) }
  }
  return {
    state: updateOrgState(state, orgId, ({ goneIds, conversations }) => ({
      goneIds: new Set([...goneIds, ...ids]),
      // What is remembered of a conversation would look as if it were still there.
      conversations: conversations.with(ids.map((id) => [id, undefined])),
    })),
    dispatchAll: getUnread(state.userNotifications, { orgId })
      .filter(({ object_id }) => ids.includes(object_id))
      .map(({ object_type, object_id }): AppEvent => {
        return ['clear-auth-user-notification-count', orgId, object_type as NotificationObjectType, object_id]
      }),
  }
})
