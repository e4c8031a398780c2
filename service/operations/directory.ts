// Searching the people and groups of an org, and paging through them by name.
import * as v from 'valibot'
import { SearchQuerySchema } from '../../src/model/api/conversations'
import {
  DirectorySearchQuerySchema,
  FocusGroupsQuerySchema,
  GroupsAroundNameQuerySchema,
  GroupsBelowQuerySchema,
  type MemberEntry,
  OrgGroupsQuerySchema,
} from '../../src/model/api/directory'
import { extend, omit } from '../../src/model/derive'
import type { Group } from '../../src/model/groups/group'
import type { MemberWithEntity } from '../../src/model/groups/member'
import { getOrgUserDenorm } from '../../src/model/people/denorm'
import { findDisplayName, normalizeName } from '../../src/model/people/names'
import type { OrgUser } from '../../src/model/people/orgUser'
import { type Infer, type Uuid, uuid } from '../../src/model/schema'
import { type GroupNode, getActiveOrgUsers } from '../data'
import { getGroupNode, getListedGroups, getSubtree, getUserIdsIn } from '../hierarchy'
import { refuse } from '../http'
import { bySortName, isFoundBy, isPersonFoundBy } from '../names'
import { getPageByNames, type NameKey } from '../paging'
import { inOrg, type OrgCall } from '../routing'

const searchPageSize = 50
/**
 * The same query as for groups, without the two keys that only make sense there and with the id of
 * a person in their place.
 */
const PeopleAroundNameQuerySchema = extend(omit(GroupsAroundNameQuerySchema, ['flavour', 'group-id']), {
  'user-id': v.optional(uuid),
})

/**
 * The id settles the order of equal names, so that a cursor marks exactly one position.
 */
const getGroupKey = ({ sort_name, id }: Group): NameKey => [sort_name, id]
const getPersonKey = ({ sort_name, user_id }: OrgUser): NameKey => [sort_name ?? '', user_id]

function findPeople({ data, org }: OrgCall, search: string): OrgUser[] {
  // The filter returns a new array, so the sort does not reorder the one it came from.
  return getActiveOrgUsers(data, org.id)
    .filter((orgUser) => isPersonFoundBy(search, orgUser))
    .sort(bySortName)
}

/**
 * Gives the items on one or both sides of a name. With A to E, the position C and a limit of 2,
 * `desc` gives A and B, `asc` gives D and E, and `both` gives all five: the limit holds for each
 * side, so `both` can reach twice the limit plus one.
 */
function getAroundName<T>(
  items: T[],
  getKey: (item: T) => NameKey,
  query: Omit<Infer<typeof PeopleAroundNameQuerySchema>, 'user-id'>,
  id?: Uuid,
) {
  const { 'sort-name': name, dir, limit } = query
  const before = getPageByNames(items, getKey, { limit, 'before-name': name, 'before-id': id })
  const after = getPageByNames(items, getKey, { limit, 'after-name': name, 'after-id': id })
  // Both pages leave out the item at the cursor, so it is added by hand. It is found by id alone,
  // even if the name in the query is outdated, and without an id the list is empty.
  const named = items.filter((item) => getKey(item)[1] === id)
  return { asc: after, desc: before, both: [...before, ...named, ...after] }[dir]
}

function getMembers({ data, org, orgUser }: OrgCall, top: GroupNode): MemberWithEntity[] {
  const subtree = getSubtree(data, top)
  const listed = getListedGroups(data, orgUser)
  // Comes before any row is built. A group counts as visible when `getListedGroups` returns that
  // very object.
  if (!listed.includes(top.group)) refuse(403, 'The group is private')
  // The columns that groups and people have in common. The callers add the type and the
  // denormalized user, which differ.
  const toRow = (member: Group | OrgUser, member_id: Uuid, member_level: number) => ({
    org_id: org.id,
    group_id: top.group.id,
    group_attrs: top.group.attrs,
    group_perms: top.group.perms,
    member_id,
    member_level,
    member_name: findDisplayName(member) ?? null,
    member_sort_name: member.sort_name,
    member_attrs: member.attrs,
    member_perms: member.perms,
  })
  // The top itself has level 1 in the subtree, so a group directly below it has 2 and becomes a
  // member of level 1. People keep the level of the group that they are in, so those directly in
  // the top also have level 1.
  const groups = subtree
    .filter(({ group }) => group !== top.group && listed.includes(group))
    .map(({ group, level }): MemberWithEntity => {
      return {
        member: { ...toRow(group, group.id, level - 1), member_type: 'group', org_user_member_denorm: null },
        group,
      }
    })
  // Of somebody who is in several of the groups, the level nearest to the top counts, so that one is set last.
  const levels = new Map(
    subtree.toReversed().flatMap(({ userIds, level }) => userIds.map((id) => [id, level] as const)),
  )
  const people = data.orgUsers.flatMap((person): MemberWithEntity[] => {
    // For somebody in the top and in a group below it, the reversed list sets 2 first and then 1,
    // so 1 is found here. This relies on `getSubtree` giving the top before what lies below it.
    const level = levels.get(person.user_id)
    // No level means that the person is in none of the groups. The org is compared as well, since
    // the list holds people of every org.
    if (!level || person.org_id !== org.id) return []
    const row = { ...toRow(person, person.user_id, level), org_user_member_denorm: getOrgUserDenorm(person) }
    return [{ member: { ...row, member_type: 'user' }, 'org-user': person }]
  })
  // Groups first, then people, in no order by name. The ordering is left to the paging in the
  // route.
  return [...groups, ...people]
}

export const directoryRoutes = inOrg({
  'GET org-users'(call) {
    const { q = '', limit = searchPageSize } = call.query(SearchQuerySchema)
    return findPeople(call, q).slice(0, limit)
  },

  'GET users-and-groups'(call) {
    const { q, only, limit = searchPageSize } = call.query(DirectorySearchQuerySchema)
    const people = only === 'groups' ? [] : findPeople(call, q)
    const groups =
      only === 'users' ? [] : getListedGroups(call.data, call.orgUser, ({ group }) => isFoundBy(q, group.name))
    // People and groups are sorted together before the cut. Cutting each list first, or joining
    // them unsorted, could push out a group whose name comes before those of the people shown.
    return [
      ...people.map((person): MemberEntry => ['user', person]),
      ...groups.map((group): MemberEntry => ['group', group]),
    ]
      .sort((a, b) => bySortName(a[1], b[1]))
      .slice(0, limit)
  },

  'GET groups/:groupId/members'(call) {
    const { depth, prefix = '', ...page } = call.query(GroupsBelowQuerySchema)
    // The depth arrives as text, and only '1' narrows the list: with 'all' or nothing, every level
    // stays. The prefix is normalized because it is compared with sort names, and an empty one
    // matches everybody.
    const members = getMembers(call, getGroupNode(call.data, call.org.id, call.params.groupId)).filter(
      ({ member }) =>
        (depth !== '1' || member.member_level === 1) &&
        (member.member_sort_name ?? '').startsWith(normalizeName(prefix)),
    )
    // What is left in `page` after the filters are taken out is the limit and the cursors.
    return getPageByNames(members, ({ member }) => [member.member_sort_name ?? '', member.member_id], page)
  },

  'GET org-users-in-sort-name-order'({ data, org, query }) {
    const request = query(PeopleAroundNameQuerySchema)
    return getAroundName(getActiveOrgUsers(data, org.id), getPersonKey, request, request['user-id'])
  },

  'GET groups-in-sort-name-order'({ data, orgUser, query }) {
    const request = query(GroupsAroundNameQuerySchema)
    const groups = getListedGroups(data, orgUser, ({ group }) => !request.flavour || group.flavour === request.flavour)
    return getAroundName(groups, getGroupKey, request, request['group-id'])
  },

  'POST groups-excluding-subtrees'({ data, org, orgUser, body }) {
    const { flavour, exclusions, ...page } = body(OrgGroupsQuerySchema)
    // Each exclusion stands for its whole subtree, including the group that was named.
    const excluded = (exclusions ?? []).flatMap((id) => getSubtree(data, getGroupNode(data, org.id, id)))
    const isWanted = ({ group }: GroupNode) =>
      (!flavour || group.flavour === flavour) && !excluded.some((node) => node.group === group)
    return getPageByNames(getListedGroups(data, orgUser, isWanted), getGroupKey, page)
  },

  // The groups of another flavour that share people with the focus groups: the jobs at a place, or the places of a job.
  'POST groups/pivot-groups'({ data, org, orgUser, body }) {
    const { 'focus-groups': ids, ...page } = body(FocusGroupsQuerySchema)
    const focus = ids.map((id) => getGroupNode(data, org.id, id))
    // Everybody in at least one of the focus groups. Several groups add up, they do not narrow
    // each other.
    const userIds = new Set(focus.flatMap((node) => [...getUserIdsIn(data, node)]))
    // Groups without a flavour, or with the one named here, never count. Adding the flavours in
    // focus keeps a job from being answered with other jobs.
    const usedFlavours = [null, 'org_user__org_id', ...focus.map(({ group }) => group.flavour)]
    // One shared person is enough. If the galley and the harbour have somebody in common and
    // differ in flavour, asking for the galley gives the harbour.
    const isPivot = (node: GroupNode) =>
      !usedFlavours.includes(node.group.flavour) && [...getUserIdsIn(data, node)].some((id) => userIds.has(id))
    return getPageByNames(getListedGroups(data, orgUser, isPivot), getGroupKey, page)
  },
})
