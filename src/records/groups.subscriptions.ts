// The groups of the selected org, and the signed-in user's memberships.
import { defineSubscriptions, read } from '../core/subscriptions'
import { compare } from '../core/values'
import type { Group, UserGroup } from '../model/groups/group'
import type { Uuid } from '../model/schema'
import { toLabel } from '../model/text/display'
import { findRecord } from '../state/cache'
import { readOrg } from '../state/org/readOrg'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'org-group': (groupId: Uuid | null | undefined) => Group | undefined
    'org-group-name': (groupId: Uuid) => string | undefined
    'auth-user-group': (groupId: Uuid) => UserGroup | undefined
    /** The groups that stand for the user's jobs, by name. */
    'auth-user-function-groups': () => Group[]
  }
}

defineSubscriptions({
  'org-group': (_, groupId) => findRecord(readOrg('groups'), groupId),
  'org-group-name': (_, groupId) =>
    toLabel(read('org-group', groupId)?.name) ?? (read('records/gone?', groupId) ? 'Removed group' : undefined),
  'auth-user-group': (_, groupId) => findRecord(readOrg('authUserGroups'), groupId),
  'auth-user-function-groups': () =>
    [...(readOrg('authUserGroups')?.values() ?? [])]
      .filter(({ record }) => record.group_flavour === 'org_user__function_id')
      .flatMap(({ record }) => read('org-group', record.group_id) ?? [])
      .sort((a, b) => compare(a.sort_name, b.sort_name)),
})
