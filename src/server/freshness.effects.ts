// Asks the service again only for the records that are missing or have grown old.
import { type Effects, onEffect } from '../core/events'
import { getState } from '../core/store'
import type { Uuid } from '../model/schema'
import { getStaleIds } from '../state/cache'
import { findOrgState, type OrgState } from '../state/org/orgState'
import { type ApiCall, callApi } from './api.effects'

type Ids = readonly (Uuid | null | undefined)[]

declare module '../core/events' {
  interface Effects {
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
type Asker = { orgId: Uuid; userId: Uuid; org: OrgState }

const getCalls: Record<Kind, (ids: Uuid[], asker: Asker) => ApiCall[]> = {
  orgUsers: (userIds, { orgId }) => [
    { operation: 'get-org-users-in-org', params: { orgId, userIds }, ok: ['rx-org-users-in-org', orgId] },
  ],
  groups: (groupIds, { orgId }) => [
    { operation: 'get-groups-in-org', params: { orgId, groupIds }, ok: ['rx-groups-in-org', orgId] },
  ],
  conversations: (conversationIds, { orgId }) => [
    {
      operation: 'get-conversations-in-org',
      params: { orgId, conversationIds },
      ok: ['rx-conversations-in-org', orgId],
    },
  ],
  timelines: (timelineIds, { orgId }) => [
    { operation: 'find-timelines', params: { orgId, timelineIds }, ok: ['rx-find-timelines', orgId] },
  ],
  authUserGroups: (groupIds, { orgId, userId }) => [
    {
      operation: 'find-user-groups-for-org-user',
      params: { orgId, userId, groupIds },
      ok: ['rx-auth-user-groups', orgId],
    },
  ],
  timelineParticipants: (timelineIds, { orgId, userId, org }) =>
    timelineIds
      .flatMap((id) => org.timelines.get(id)?.record ?? [])
      .map((timeline) => ({
        operation: 'find-timeline-participant',
        params: { timeline, userId },
        ok: ['rx-find-timeline-participant', orgId],
      })),
}

onEffect('fetchStale', ({ orgId, ...wanted }) => {
  const org = findOrgState(getState(), orgId)
  const userId = getState().user.authUser?.id
  if (!org || userId === undefined) return
  for (const kind of Object.keys(wanted) as Kind[]) {
    const ids = getStaleIds(org[kind], wanted[kind] ?? [], new Date())
    if (ids.length > 0) getCalls[kind](ids, { orgId, userId, org }).forEach(callApi)
  }
})
