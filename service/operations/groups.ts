// The groups of an org, and who is in them.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { GroupSearchQuerySchema, GroupsByIdQuerySchema } from '../../src/model/api/directory'
import { nullishFields, pick, selectFields } from '../../src/model/derive'
import { type Group, GroupPicSchema, GroupSchema, type UserGroup } from '../../src/model/groups/group'
import { findDisplayName } from '../../src/model/people/names'
import { permissionKeys } from '../../src/model/permissions/keys'
import { record, setOf, type Uuid, uuid } from '../../src/model/schema'
import type { StreamPayload } from '../../src/model/streamMessage'
import { type GroupNode, getOrgUser } from '../data'
import { getAncestors, getGroupNode, getListedGroups, newGroup } from '../hierarchy'
import { check, refuse } from '../http'
import { bySortName, getNameKeys, isFoundBy } from '../names'
import { inOrg, type OrgCall, requirePermission } from '../routing'
import { refreshStaff } from '../staff'

/**
 * The fields that a maker may set, each of which may be missing or null. It also serves to pick
 * them out of the request before they are written to the group.
 */
const EditableSchema = nullishFields(
  pick(GroupSchema, ['name', 'visibility', 'join_policy', 'profile_text', 'profile_pic_url']),
)
/**
 * `user_ids` is the full list of wanted members, not a list of additions: whoever is missing from
 * it is removed, apart from managers.
 */
const UpsertSchema = record({ ...EditableSchema.entries, id: v.nullish(uuid), user_ids: setOf(uuid) })

/**
 * Sorting works on the array that `filter` has made, so the stored order of the groups does not
 * change.
 */
function getMemberships({ data, org, params }: OrgCall): UserGroup[] {
  const { user_id } = getOrgUser(data, org.id, params.userId)
  return data.groups
    .filter(({ group, userIds }) => group.org_id === org.id && userIds.includes(user_id))
    .sort((a, b) => bySortName(a.group, b.group))
    .map((node) => toMembership(node, user_id))
}

/**
 * Joins a group and one member into a flat row. The role is the set {manager} for a manager and an
 * empty set for any other member.
 */
function toMembership({ group, managerIds }: GroupNode, userId: Uuid): UserGroup {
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
    role: new Set(managerIds.includes(userId) ? ['manager'] : []),
    mute: {},
  }
}

/**
 * Whoever made the group may edit it without a permission; all others need the one for editing all
 * groups.
 */
function getEditableGroup(call: OrgCall, id: Uuid): GroupNode {
  const node = getGroupNode(call.data, call.org.id, id)
  if (node.group.creator_id !== call.me) requirePermission(call, permissionKeys.editAllGroups)
  return node
}

/**
 * The merged copy is checked before anything is written, so invalid fields leave the group as it
 * was. The result is copied into the same object because the stored node refers to it, and the
 * name keys are derived again so that sorting and searching follow the new name.
 */
function changeGroup(group: Group, fields: object): Group {
  const changed = check(GroupSchema, { ...group, ...fields })
  return Object.assign(group, changed, getNameKeys(changed.name), { updated_at: new Date() })
}

/**
 * Whoever acts is left out, as the reply already tells them. All frames of one call carry the same
 * time.
 */
function tellMembers(call: OrgCall, group: Group, userIds: Uuid[], action: StreamPayload<'group-action'>['action']) {
  const now = new Date()
  for (const userId of userIds.filter((id) => id !== call.me)) {
    call.send(userId, [
      'group-action',
      {
        notification_user_id: userId,
        muted: false,
        'user-notifications-updated': null,
        org_id: call.org.id,
        org_name: call.org.name,
        group_id: group.id,
        group_name: group.name,
        action,
        action_user_id: call.me,
        action_user_name: findDisplayName(call.orgUser) ?? '',
        action_time: now,
        action_time_uuid: now,
      },
    ])
  }
}

/** Only for the groups that people make themselves. */
function upsertGroup(call: OrgCall): Group {
  const { data, org, me } = call
  const { id, user_ids, ...input } = call.body(UpsertSchema)
  // All ids are looked up in this org before the group is touched.
  const userIds = [...user_ids].map((userId) => getOrgUser(data, org.id, userId).user_id)
  // A new node is held only here until it is pushed below, so a refusal in between leaves no empty
  // group. Its maker becomes the manager.
  const node: GroupNode = id
    ? getEditableGroup(call, id)
    : {
        group: newGroup({ org_id: org.id, id: randomUUID(), name: input.name ?? '', creator_id: me }),
        parentId: undefined,
        userIds: [],
        managerIds: [me],
      }
  // The former members are taken before the list is replaced below. For a new group they are
  // empty, so everyone in it counts as added.
  const { group, userIds: formerIds } = node
  // A flavour marks a group whose members the org manages. New groups pass through the same check.
  if (group.flavour) refuse(403, 'The org manages the members of this group')
  if (!input.name?.trim()) refuse(400, 'A group needs a name')

  changeGroup(group, selectFields(EditableSchema, input))
  // Managers are put first and cannot be dropped by leaving them out, and the set removes repeats:
  // manager A with a request for [B, A] gives [A, B].
  node.userIds = [...new Set([...node.managerIds, ...userIds])]
  if (!id) data.groups.push(node)

  // Splits the members for the three messages. Going from [A, B, C] to [A, C, D], D is told of
  // being added, A and C of an update and B of the removal.
  const isFormer = (userId: Uuid) => formerIds.includes(userId)
  const addedIds = node.userIds.filter((userId) => !isFormer(userId))
  const removedIds = formerIds.filter((userId) => !node.userIds.includes(userId))
  tellMembers(call, group, addedIds, id ? 'add' : 'create')
  tellMembers(call, group, node.userIds.filter(isFormer), 'update')
  tellMembers(call, group, removedIds, 'remove')
  // Comes after the new member list is in place, since it is the membership that has changed.
  refreshStaff(call)
  return group
}

export const groupRoutes = inOrg({
  'GET groups'({ data, orgUser, query }) {
    const { q, flavour, limit } = query(GroupSearchQuerySchema)
    // The limit applies after the filters, so it counts matches. Without a limit, `slice` returns
    // them all.
    return getListedGroups(data, orgUser)
      .filter((group) => isFoundBy(q, group.name) && (!flavour || group.flavour === flavour))
      .slice(0, limit)
  },

  'POST groups'({ data, org, body }) {
    const ids = body(GroupsByIdQuerySchema)['group-ids']
    const groups = data.groups.map(({ group }) => group)
    // Ids that are unknown or belong to another org are left out without an error.
    return groups.filter(({ org_id, id }) => org_id === org.id && ids.has(id)).sort(bySortName)
  },

  'GET groups/root-groups': ({ data, orgUser }) =>
    getListedGroups(data, orgUser, ({ group, parentId }) => parentId === undefined && group.flavour !== null),

  'POST groups/upsert': upsertGroup,

  'POST groups/update'(call) {
    const { id, profile_pic_url } = call.body(GroupPicSchema)
    const { group, userIds } = getEditableGroup(call, id)
    // The argument is evaluated first, so the picture has been checked and saved before any member
    // is told of it.
    tellMembers(call, changeGroup(group, { profile_pic_url }), userIds, 'update')
    return selectFields(GroupPicSchema, group)
  },

  'GET org-users/:me/groups-in-level-sort-name-order': ({ data, orgUser }) =>
    getAncestors(data, orgUser).map(({ group }) => group),

  'GET org-users/:userId/user-groups': getMemberships,

  'POST org-users/:userId/user-groups'(call) {
    // Narrows the memberships to the groups asked about; a group that the user is not in gives no
    // row.
    const ids = call.body(v.array(uuid))
    return getMemberships(call).filter(({ group_id }) => ids.includes(group_id))
  },
})
