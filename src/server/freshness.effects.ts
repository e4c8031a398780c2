// Asks the service again only for the records that are missing or have grown old.
import type { Dict } from '../core/dict'
import { type Effects, onEffect, onEvent } from '../core/events'
import { getState } from '../core/store'
import type { AuthToken } from '../model/people/user'
import type { Uuid } from '../model/schema'
import { askNow, asStale, type Fetched, findRecord, getStaleIds } from '../state/cache'
import { findOrgState, type OrgState, updateOrgState } from '../state/org/orgState'
import { type ApiCall, callApi } from './api.effects'

type Ids = readonly (Uuid | null | undefined)[]

declare module '../core/events' {
  interface Events {
    'retry-fetch-stale': [failed: FailedFetch, failures?: number]
    /** These records may have changed without a word: by a request that got no answer, or since the reply that told of them. */
    'records/doubt': [orgId: Uuid, kind: Kind, ids: Ids]
  }
  interface Effects {
    /** The answer to a question that left before a doubt does not settle it. */
    retryFetchStale: FailedFetch & { failures: number; isDoubted?: true }
    fetchStale: {
      orgId: Uuid
      orgUsers?: Ids
      groups?: Ids
      conversations?: Ids
      timelines?: Ids
      /** The signed-in user's memberships, by group id. */
      authUserGroups?: Ids
      /** The signed-in user's settings, by the id of a timeline that is known already. */
      timelineParticipants?: Ids
    }
  }
}

type Kind = Exclude<keyof Effects['fetchStale'], 'orgId'>
export type FailedFetch = { orgId: Uuid; kind: Kind; ids: Ids }
type Asker = { orgId: Uuid; userId: Uuid; org: OrgState }

const getCall: Record<Kind, (ids: Uuid[], asker: Asker) => ApiCall | undefined> = {
  orgUsers: (userIds, { orgId }) => ({
    operation: 'get-org-users-in-org',
    params: { orgId, userIds },
    ok: ['rx-org-users-in-org', orgId],
  }),
  groups: (groupIds, { orgId }) => ({
    operation: 'get-groups-in-org',
    params: { orgId, groupIds },
    ok: ['rx-groups-in-org', orgId],
  }),
  conversations: (conversationIds, { orgId }) => ({
    operation: 'get-conversations-in-org',
    params: { orgId, conversationIds },
    ok: ['conversations/rx-fetched', orgId, askNow(getState(), new Date())],
  }),
  timelines: (timelineIds, { orgId }) => ({
    operation: 'find-timelines',
    params: { orgId, timelineIds },
    ok: ['rx-find-timelines', orgId],
  }),
  authUserGroups: (groupIds, { orgId, userId }) => ({
    operation: 'find-user-groups-for-org-user',
    params: { orgId, userId, groupIds },
    ok: ['rx-auth-user-groups', orgId],
  }),
  timelineParticipants: ([timelineId], { orgId, userId, org }) => {
    const timeline = findRecord(org.timelines, timelineId)
    return (
      timeline && {
        operation: 'find-timeline-participant',
        params: { timeline, userId },
        isOneOfMany: true,
        ok: ['rx-find-timeline-participant', orgId, askNow(getState(), new Date())],
      }
    )
  },
}

/**
 * The records that have been asked for and have not come yet: the lists of a first screen name the same people many
 * times. Each sign-in and each reconnection brings a new `authUser` object, so nothing waits for a request from before.
 */
const awaitedByUser = new WeakMap<AuthToken, Set<string>>()

function fetchStale(orgId: Uuid, kind: Kind, wanted: Ids, failures: number, isDoubted = false): void {
  const org = findOrgState(getState(), orgId)
  const { authUser } = getState().user
  if (!org || !authUser) return
  const awaited = awaitedByUser.get(authUser) ?? new Set()
  awaitedByUser.set(authUser, awaited)
  const getKey = (id: Uuid) => `${orgId} ${kind} ${id}`
  const ids = getStaleIds(org[kind], wanted, new Date()).filter((id) => isDoubted || !awaited.has(getKey(id)))
  if (ids.length === 0) return

  // Timeline settings take a request each. A failed one must repeat only itself, or the retries would multiply.
  for (const asked of kind === 'timelineParticipants' ? ids.map((id) => [id]) : [ids]) {
    const call = getCall[kind](asked, { orgId, userId: authUser.id, org })
    if (!call) continue
    for (const id of asked) awaited.add(getKey(id))
    const fail: ApiCall['fail'] = ['retry-after-failure', ['retry-fetch-stale', { orgId, kind, ids: asked }], failures]
    callApi({ ...call, fail }, () => {
      for (const id of asked) awaited.delete(getKey(id))
    })
  }
}

onEffect('fetchStale', ({ orgId, ...wanted }) => {
  for (const kind of Object.keys(wanted) as Kind[]) fetchStale(orgId, kind, wanted[kind] ?? [], 0)
})

// Another org's records are asked for when that org is entered.
onEvent(
  'retry-fetch-stale',
  ({ state }, failed, failures = 0) =>
    failed.orgId === state.selectedOrgId && { retryFetchStale: { ...failed, failures } },
)

// The count of failures begins at one, so that none shows a notice: the user has been told of the request already.
onEvent('records/doubt', ({ state }, orgId, kind, ids) => ({
  state: updateOrgState(state, orgId, (org) => ({ [kind]: asStale(org[kind] as Dict<Fetched<unknown>>, ids) })),
  retryFetchStale: { orgId, kind, ids, failures: 1, isDoubted: true },
}))

onEffect('retryFetchStale', ({ orgId, kind, ids, failures, isDoubted }) =>
  fetchStale(orgId, kind, ids, failures, isDoubted),
)
