// The groups of an org, and who is in them.
import * as v from 'valibot'
import type { Group, UserGroup } from '../../src/model/groups/group'
import { record, string, type Uuid, uuid } from '../../src/model/schema'
import type { GroupNode } from '../data'
import { bySortName, isFoundBy } from '../names'
import { limitText } from '../paging'
import { inOrg, type OrgCall } from '../routing'

function findGroups({ data, org }: OrgCall, isWanted: (node: GroupNode) => boolean): Group[] {
  const nodes = data.groups.filter((node) => node.group.org_id === org.id && isWanted(node))
  return nodes.map(({ group }) => group).sort(bySortName)
}

/** The groups that the caller is in, then those above them, level by level. */
function getOwnGroups(call: OrgCall): Group[] {
  const groups = new Set<Group>()
  let level = findGroups(call, ({ userIds }) => userIds.includes(call.me))
  while (level.length > 0) {
    for (const group of level) groups.add(group)
    const parentIds = call.data.groups.filter(({ group }) => level.includes(group)).map(({ parentId }) => parentId)
    level = findGroups(call, ({ group }) => parentIds.includes(group.id))
  }
  return [...groups]
}

function getMemberships(call: OrgCall): UserGroup[] {
  const userId = call.params.userId ?? ''
  return findGroups(call, ({ userIds }) => userIds.includes(userId)).map((group) => toMembership(group, userId))
}

function toMembership(group: Group, userId: Uuid): UserGroup {
  return {
    org_id: group.org_id,
    member_id: userId,
    member_type: 'user',
    member_external_uid: null,
    member_flavour_group_order: 0,
    group_id: group.id,
    group_name: group.name,
    group_sort_name: group.sort_name,
    group_search_key: group.search_key ?? new Set(),
    group_flavour: group.flavour,
    group_role: group.role,
    group_external_uid: group.external_uid,
    group_euid_member_euid: null,
    group_h_attrs: group.h_attrs,
    group_h_perms: group.h_perms,
    role: new Set(),
    mute: {},
  }
}

export const groupRoutes = inOrg({
  'GET groups'(call) {
    const { q, flavour, limit } = call.query(
      record({ q: v.optional(string), flavour: v.optional(string), limit: limitText }),
    )
    const groups = findGroups(call, ({ group }) => isFoundBy(q, group.name) && (!flavour || group.flavour === flavour))
    return groups.slice(0, limit)
  },

  'POST groups'(call) {
    const ids = call.body(record({ 'group-ids': v.array(uuid) }))['group-ids']
    return findGroups(call, ({ group }) => ids.includes(group.id))
  },

  'GET groups/root-groups': (call) => findGroups(call, ({ parentId }) => parentId === undefined),
  'GET org-users/:me/groups-in-level-sort-name-order': getOwnGroups,
  'GET org-users/:userId/user-groups': getMemberships,

  'POST org-users/:userId/user-groups'(call) {
    const ids = call.body(v.array(uuid))
    return getMemberships(call).filter(({ group_id }) => ids.includes(group_id))
  },
})
