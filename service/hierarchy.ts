// How groups nest: who and what stands above and below one, and the fields of groups and people that follow from it.
import type { Group } from '../src/model/groups/group'
import type { OrgUser } from '../src/model/people/orgUser'
import type { Uuid } from '../src/model/schema'
import { type Data, type GroupNode, getActiveOrgUsers } from './data'
import { refuse } from './http'
import { bySortName, getNameKeys } from './names'

export function newGroup(fields: Pick<Group, 'org_id' | 'id' | 'name'> & Partial<Group>): Group {
  return {
    'mg-cassandra.model/entity': 'mg-model.groups.entities/Groups',
    ...getNameKeys(fields.name),
    join_policy: 'closed',
    visibility: 'public',
    flavour: null,
    role: null,
    abstract_org_level: null,
    member_count: null,
    user_count: null,
    user_counts: null,
    creator_id: null,
    disabled: false,
    redacted: false,
    updated_at: null,
    version: null,
    external_uid: null,
    profile_pic_url: null,
    managed_pic_url: null,
    profile_text: null,
    attrs: null,
    h_attrs: null,
    h_perms: null,
    perms: null,
    ...fields,
  }
}

export function getGroupNode(data: Data, orgId: Uuid, groupId: Uuid | undefined): GroupNode {
  return data.groups.find(({ group }) => group.org_id === orgId && group.id === groupId) ?? refuse(404, 'No such group')
}

/** By name. A private group is listed to its members only. */
export function getListedGroups(data: Data, viewer: OrgUser, isWanted = (_node: GroupNode) => true): Group[] {
  return data.groups
    .filter((node) => node.group.org_id === viewer.org_id && isWanted(node))
    .filter((node) => node.group.visibility !== 'private' || getUserIdsIn(data, node).has(viewer.user_id))
    .map(({ group }) => group)
    .sort(bySortName)
}

type GroupAtLevel = GroupNode & { level: number }

/** Each group once, at the first level that reaches it, and by name within a level. */
function walk(first: GroupNode[], getNext: (node: GroupNode) => GroupNode[]): GroupAtLevel[] {
  const levels = new Map(first.map((node) => [node, 1]))
  // A Map's iterator also visits the entries that are added on the way.
  for (const [node, level] of levels)
    for (const next of getNext(node)) if (!levels.has(next)) levels.set(next, level + 1)
  return [...levels]
    .map(([node, level]) => ({ ...node, level }))
    .sort((a, b) => a.level - b.level || bySortName(a.group, b.group))
}

function getParents(data: Data, { parentId }: GroupNode): GroupNode[] {
  return data.groups.filter(({ group }) => group.id === parentId)
}

function getChildren(data: Data, { group }: GroupNode): GroupNode[] {
  return data.groups.filter(({ parentId }) => parentId === group.id)
}

/** The groups that a person is in, at level 1, then those above them. */
export function getAncestors(data: Data, { org_id, user_id }: OrgUser): GroupAtLevel[] {
  const own = data.groups.filter(({ group, userIds }) => group.org_id === org_id && userIds.includes(user_id))
  return walk(own, (node) => getParents(data, node))
}

/** The group itself, at level 1, then those below it. */
export function getSubtree(data: Data, top: GroupNode): GroupAtLevel[] {
  return walk([top], (node) => getChildren(data, node))
}

/** The people in a group and in all below it. */
export function getUserIdsIn(data: Data, top: GroupNode): Set<Uuid> {
  return new Set(getSubtree(data, top).flatMap(({ userIds }) => userIds))
}

function toAncestry(ancestors: GroupAtLevel[]) {
  return { 'h/ancestors': new Set(ancestors.map(({ group, level }) => ({ id: group.id, dist: level, attrs: null }))) }
}

/** To be called after any change to who is in which group, or to who is active. */
export function refreshHierarchy(data: Data): void {
  for (const { id: orgId } of data.orgs) {
    const activeIds = new Set(getActiveOrgUsers(data, orgId).map(({ user_id }) => user_id))
    const countActive = (userIds: Iterable<Uuid>) => [...userIds].filter((id) => activeIds.has(id)).length
    for (const node of data.groups.filter(({ group }) => group.org_id === orgId)) {
      const { group, userIds } = node
      group.user_count = countActive(getUserIdsIn(data, node))
      group.user_counts = { all: group.user_count }
      group.member_count = countActive(userIds) + getChildren(data, node).length
    }
  }
  refreshAncestry(data)
}

/** With the parents and the homes looked up beforehand: a search for each of 30,000 people would take minutes. */
function refreshAncestry(data: Data): void {
  const parents = new Map(data.groups.map((node) => [node, getParents(data, node)]))
  const getKnownParents = (node: GroupNode) => parents.get(node) ?? []
  const homes = new Map<Uuid, GroupNode[]>()
  for (const node of data.groups) {
    node.group.attrs = { ...node.group.attrs, ...toAncestry(walk(getKnownParents(node), getKnownParents)) }
    for (const id of node.userIds) homes.set(id, [...(homes.get(id) ?? []), node])
  }
  for (const orgUser of data.orgUsers) {
    const own = (homes.get(orgUser.user_id) ?? []).filter(({ group }) => group.org_id === orgUser.org_id)
    orgUser.attrs = { ...orgUser.attrs, ...toAncestry(walk(own, getKnownParents)) }
  }
}
