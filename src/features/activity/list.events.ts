// Fills the activity list page by page, and keeps it current from the live stream.
import { type EffectsOnly, onEvent, onOpening } from '../../core/events'
import { withBranch } from '../../core/values'
import type { ActivityNotificationsResponse } from '../../model/api/activity'
import type { ActivityKey, OrgUserActivityEntry } from '../../model/notifications/activity'
import type { Uuid } from '../../model/schema'
import { type ActivityItem, isFailure, toActivityRow } from '../../state/org/activity'
import { findOrgState, findSelectedOrgState, updateOrgState } from '../../state/org/orgState'
import type { NotificationCounts } from '../../state/unreadCounts'
import { setView } from '../../state/viewStack'
import {
  defineList,
  fetchList,
  type ListFetch,
  updateList,
  withLiveEntries,
  withReply,
} from '../../state/windowList/addresses'
import { removeEntries } from '../../state/windowList/merging'
import { getNewestFirstCursor, type Point } from '../../state/windowList/windowList'

/**
 * Gives the address its type: the list's name followed by `args`, as in ['activity', orgId].
 */
declare module '../../state/windowList/addresses' {
  interface Lists {
    activity: { args: [orgId: Uuid]; item: ActivityItem }
  }
}

/**
 * The source of a reply tells how to treat it. A fetch carries its number and the counts known
 * when it left; the stream carries neither.
 */
declare module '../../core/events' {
  interface Events {
    'notifications/switch-to-user-notifications-view': []
    'notifications/update-user-notifications': [orgId: Uuid, options: { point?: Point }]
    'notifications/user-notifications-query': [orgId: Uuid, fetch: ListFetch]
    'notifications/rx-user-notifications': [
      orgId: Uuid,
      source: { stream: true } | { fetchNumber: number; counts: NotificationCounts },
      reply: ActivityNotificationsResponse,
    ]
    'notifications/remove-user-notifications': [orgId: Uuid, deleted: readonly ActivityKey[]]
  }
}

/**
 * The tests depend on this number, both in the queries they expect and in the size of their first
 * page.
 */
const pageSize = 10

// Tells the shared list code where this list lives in the state and how to get more of it. It does
// not send the request itself: `ask` gives an event, and the handler of that event below makes the
// request.
defineList('activity', {
  home: 'start',
  // Gives undefined for an org that is not in the state, so callers must allow for a list that is
  // missing.
  read: (state, [, orgId]) => findOrgState(state, orgId)?.userNotificationsView.windowList,
  write: (state, [, orgId], windowList) =>
    updateOrgState(state, orgId, (org) => withBranch(org, 'userNotificationsView', { windowList })),
  ask: ([, orgId], fetch) => ['notifications/user-notifications-query', orgId, fetch],
})

/** The authors, and the people whom the quoted messages and posts mention. */
function fetchPeople(orgId: Uuid, entries: readonly OrgUserActivityEntry[]): EffectsOnly {
  // Each entry gives the name of its post, and the two message tags give the message's body too: a
  // 'reaction' yields one text, a 'message' two.
  const texts = entries.flatMap(({ details: [tag, about] }) => [
    { author_id: about.author_id, body: about.conversation_name },
    ...(tag === 'message' || tag === 'message-reaction'
      ? [{ author_id: about.author_id, body: about.message_body }]
      : []),
  ])
  return { dispatch: ['mg-webui.handlers.mentions/get-mentioned-entities-in-org', orgId, texts] }
}

onOpening('notifications/switch-to-user-notifications-view', ({ state }) => {
  const rows = findSelectedOrgState(state)?.userNotificationsView.windowList.showing ?? []
  // Failures are left out, as their details have no author whose text could be looked through.
  const entries = rows.flatMap(({ item }) => (isFailure(item) ? [] : item))
  // The view changes even if no org is selected. In that case the second element is false and has
  // no effect.
  return [
    { state: setView(state, { view: 'notifications/user-notifications-view' }) },
    state.selectedOrgId !== null && fetchPeople(state.selectedOrgId, entries),
  ]
})

onEvent('notifications/update-user-notifications', ({ state }, orgId, { point = 'start' }) =>
  fetchList(state, ['activity', orgId], { point, supersede: point === 'init' }),
)

// A restored list may lack the rows of the failures. They are added here, so that they show even when the page fails.
onEvent('notifications/user-notifications-query', ({ state }, orgId, fetch) => {
  const [userId, org] = [state.user.authUser?.id, findOrgState(state, orgId)]
  // Without a signed-in user or a known org there is nothing to ask for, and no request leaves.
  if (userId === undefined || !org) return undefined
  const { fetchNumber } = fetch
  // The fetch number goes into both outcomes, so that an answer can be matched to its fetch. The
  // counts are those of this moment; the reply is later held against them to see whether the
  // stream has told others since.
  return {
    state: withLiveEntries(state, ['activity', orgId], org.userNotificationsView.failures.map(toActivityRow)),
    api: {
      operation: 'get-auth-org-user-activity-notifications',
      params: { orgId, userId, query: { ...getNewestFirstCursor(fetch), limit: pageSize } },
      ok: ['notifications/rx-user-notifications', orgId, { fetchNumber, counts: state.userNotifications }],
      fail: ['winlist/rx-failure', ['activity', orgId], fetchNumber],
    },
  }
})

onEvent('notifications/rx-user-notifications', ({ state }, orgId, source, reply) => {
  const { 'notification/values': values, 'notification/counts': counts } = reply
  // Counts from the stream are current and are taken as they are. Those in a reply may be late, so
  // they go with the counts known at the time of asking. Without counts this is undefined, and no
  // event follows.
  const updateCounts: EffectsOnly = counts && {
    dispatch:
      'stream' in source
        ? ['user-notifications-updated', counts]
        : ['notifications/rx-counts-in-reply', source.counts, counts],
  }
  // Another org's list is fetched when that org is entered.
  if ('stream' in source && orgId !== state.selectedOrgId) return updateCounts
  const entries = values.map(toActivityRow)
  // A fetched page goes with its fetch number to withReply, whereas live entries are merged
  // without a fetch to settle. A page for an org that is no longer selected is still stored, since
  // just the stream's entries were turned away above.
  return [
    {
      state:
        'stream' in source
          ? withLiveEntries(state, ['activity', orgId], entries)
          : withReply(state, ['activity', orgId], { ...source, entries }),
      fetchStale: { orgId, conversations: values.map(({ conversation_id }) => conversation_id) },
    },
    fetchPeople(orgId, values),
    updateCounts,
  ]
})

onEvent('notifications/remove-user-notifications', ({ state }, orgId, deleted) => {
  // The notification id alone finds the row. An empty array leaves nothing to remove, which the
  // tests send as well.
  const ids = deleted.map(({ notification_timeuuid }) => notification_timeuuid)
  return { state: updateList(state, ['activity', orgId], (list) => removeEntries(list, ids)) }
})
