// The groups of the selected org, and the signed-in user's memberships.

import type { Dict } from '../core/dict'
import { defineSubscriptions, read } from '../core/subscriptions'
import { isPresent } from '../core/values'
import type { Group, UserGroup } from '../model/groups/group'
import type { Uuid } from '../model/schema'
import { findRecord, getAllRecords, selectRecords } from '../state/cache'
import { readOrg } from '../state/org/readOrg'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'org-groups': () => Dict<Group> | undefined
    'org-group': (groupId: Uuid | null | undefined) => Group | undefined
    'org-groups-select': (groupIds: readonly Uuid[]) => Dict<Group>
    'auth-user-groups': () => Dict<UserGroup> | undefined
    'auth-user-group': (groupId: Uuid) => UserGroup | undefined
    'auth-user-member-groups': () => Group[]
    'auth-user-function-groups': () => Group[]
  }
}

function getOwnGroups(isWanted: (membership: UserGroup) => boolean): Group[] {
  const memberships = [...(read('auth-user-groups')?.values() ?? [])].filter(isWanted)
  return memberships.map(({ group_id }) => read('org-group', group_id)).filter(isPresent)
}

defineSubscriptions({
  'org-groups': () => getAllRecords(readOrg('groups')),
  'org-group': (_, groupId) => findRecord(readOrg('groups'), groupId),
  'org-groups-select': (_, groupIds) => selectRecords(readOrg('groups'), groupIds),
  'auth-user-groups': () => getAllRecords(readOrg('authUserGroups')),
  'auth-user-group': (_, groupId) => findRecord(readOrg('authUserGroups'), groupId),
  'auth-user-member-groups': () => getOwnGroups(() => true),
  'auth-user-function-groups': () => getOwnGroups(({ group_flavour }) => group_flavour === 'org_user__function_id'),
})
