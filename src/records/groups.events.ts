// Keeps the groups that the service sends, and the signed-in user's memberships of them.
import { type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import type { PartlyRead } from '../model/api/partlyRead'
import type { Group, UserGroup } from '../model/groups/group'
import type { Uuid } from '../model/schema'
import { withFetched } from '../state/cache'
import { updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'rx-groups-in-org': [orgId: Uuid, groups: Group[]]
    'rx-find-groups-in-org': [orgId: Uuid, groups: Group[]]
    'get-all-auth-user-groups': [orgId: Uuid, failures?: number]
    'rx-all-auth-user-groups': [orgId: Uuid, memberships: PartlyRead<UserGroup>]
    'rx-auth-user-groups': [orgId: Uuid, memberships: UserGroup[]]
  }
}

function storeGroups(state: State, orgId: Uuid, groups: Group[], fetchedAt: Date | undefined): Outcome {
  return {
    state: updateOrgState(state, orgId, (org) => ({
      groups: withFetched(org.groups, groups, ({ id }) => id, fetchedAt),
    })),
  }
}

onEvent('rx-groups-in-org', ({ state, now }, orgId, groups) => storeGroups(state, orgId, groups, now))

// What a search has found is good for its row. The group's own record is still fetched when it is needed.
onEvent('rx-find-groups-in-org', ({ state }, orgId, groups) => storeGroups(state, orgId, groups, undefined))

onEvent(
  'get-all-auth-user-groups',
  ({ state: { user } }, orgId, failures = 0) =>
    user.authUser && {
      api: {
        operation: 'find-user-groups-for-org-user',
        params: { orgId, userId: user.authUser.id },
        ok: ['rx-all-auth-user-groups', orgId],
        fail: ['retry-after-failure', ['get-all-auth-user-groups', orgId], failures],
      },
    },
)

function storeMemberships(state: State, orgId: Uuid, memberships: UserGroup[], now: Date): Outcome {
  return {
    state: updateOrgState(state, orgId, (org) => ({
      authUserGroups: withFetched(org.authUserGroups, memberships, ({ group_id }) => group_id, now),
    })),
    fetchStale: { orgId, groups: memberships.map(({ group_id }) => group_id) },
  }
}

onEvent('rx-auth-user-groups', ({ state, now }, orgId, memberships) => storeMemberships(state, orgId, memberships, now))

// The reply names every membership, so the user has left the groups that it lacks.
onEvent('rx-all-auth-user-groups', ({ state, now }, orgId, memberships) => {
  if (memberships.dropped) return storeMemberships(state, orgId, memberships, now)
  const groupIds = new Set(memberships.map(({ group_id }) => group_id))
  const withoutLeft = updateOrgState(state, orgId, ({ authUserGroups: known }) => ({
    authUserGroups: known.with([...known.keys()].filter((id) => !groupIds.has(id)).map((id) => [id, undefined])),
  }))
  return storeMemberships(withoutLeft, orgId, memberships, now)
})
