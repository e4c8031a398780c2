// The rows in which the service describes how groups nest: a member with an ancestor, a group with a descendant.
import * as v from 'valibot'
import { extend, merge, omit, pick } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { OrgUserDenormSchema, OrgUserSchema } from '../people/orgUser'
import {
  EntityAttributesSchema,
  HeritableAttributeDefinitionSchema,
  HeritablePermissionDefinitionSchema,
  InheritedPermissionsSchema,
} from '../permissions/rule'
import {
  closedRecord,
  type Entries,
  findField,
  type Infer,
  integer,
  oneOf,
  type RecordSchema,
  record,
  setOf,
  string,
  uuid,
  variantBy,
} from '../schema'
import { GroupSchema } from './group'

export const MemberTypeSchema = v.picklist(['group', 'user'])

const attrs = v.nullable(EntityAttributesSchema)
const perms = v.nullable(InheritedPermissionsSchema)

const MemberInGroupSchema = record({
  org_id: uuid,
  member_type: MemberTypeSchema,
  member_id: uuid,
  member_name: v.nullable(string),
  member_sort_name: v.nullable(string),
  group_id: uuid,
  group_denorm: v.nullable(closedRecord({ role: v.nullable(string) })),
  org_user_member_denorm: v.null(),
  group_member_denorm: v.null(),
})

const MemberInAncestorSchema = extend(MemberInGroupSchema, {
  group_name: string,
  group_sort_name: v.nullable(string),
  group_flavour: v.nullable(string),
  group_h_perms: v.nullable(setOf(HeritablePermissionDefinitionSchema)),
  group_h_attrs: v.nullable(setOf(HeritableAttributeDefinitionSchema)),
})

export const NullLeafMemberAncestorSchema = merge(
  MemberInAncestorSchema,
  entityRecord('mg-model.groups.hierarchy.entities/LeafMemberAncestors', {
    leaf_member_type: MemberTypeSchema,
    leaf_member_id: uuid,
    leaf_distance: integer,
    path_from_leaf: v.array(v.strictTuple([uuid, uuid])),
  }),
)

export const NullMemberAncestorForLeafMemberSchema = merge(
  MemberInAncestorSchema,
  entityRecord('mg-model.groups.hierarchy.entities/MemberAncestorsForLeafMembers', {
    leaf_member_type: MemberTypeSchema,
    leaf_member_id: uuid,
    focus_member_type: MemberTypeSchema,
    focus_member_id: uuid,
    focus_distance: integer,
    focus_member_attrs: attrs,
    focus_member_perms: perms,
    group_attrs: attrs,
    group_perms: perms,
    member_type_member_id: v.nullish(string),
  }),
)

export const NullMemberAncestorSchema = merge(
  MemberInAncestorSchema,
  entityRecord('mg-model.groups.hierarchy.entities/MemberAncestors', {
    member_distance: integer,
    member_attrs: attrs,
    member_perms: perms,
    group_attrs: attrs,
    group_perms: perms,
  }),
)

export const NullGroupDescendantSchema = merge(
  MemberInGroupSchema,
  entityRecord('mg-model.groups.hierarchy.entities/GroupDescendants', {
    member_level: integer,
    member_attrs: attrs,
    member_perms: perms,
    group_attrs: attrs,
    group_perms: perms,
    m_level_m_sort_name: v.nullish(string),
  }),
)

const UserMemberSchema = record({
  member_type: v.literal('user'),
  org_user_member_denorm: v.nullable(OrgUserDenormSchema),
})

const GroupMemberSchema = record({
  member_type: v.literal('group'),
  group_member_denorm: v.nullable(pick(GroupSchema, ['flavour', 'role'])),
})

/** A "Null" row names its member by id only. This variant may also carry the member's record: a group or an org user. */
// @__NO_SIDE_EFFECTS__
function withMemberCopy<E extends Entries>(row: RecordSchema<E>) {
  return variantBy('member_type', { user: merge(row, UserMemberSchema), group: merge(row, GroupMemberSchema) })
}

export const LeafMemberAncestorSchema = withMemberCopy(NullLeafMemberAncestorSchema)
export const MemberAncestorForLeafMemberSchema = withMemberCopy(NullMemberAncestorForLeafMemberSchema)
export const MemberAncestorSchema = withMemberCopy(NullMemberAncestorSchema)
export const GroupDescendantSchema = withMemberCopy(NullGroupDescendantSchema)

const ListedMemberSchema = omit(NullGroupDescendantSchema, ['group_member_denorm', 'group_denorm'])

export const GroupDescendantMemberSchema = variantBy('member_type', {
  user: merge(ListedMemberSchema, UserMemberSchema),
  group: extend(ListedMemberSchema, { member_type: v.literal('group') }),
})

export const MemberWithEntitySchema = oneOf((input) => findField(findField(input, 'member'), 'member_type'), {
  user: record({ member: GroupDescendantMemberSchema, 'org-user': OrgUserSchema }),
  group: record({ member: GroupDescendantMemberSchema, group: GroupSchema }),
})
export type MemberWithEntity = Infer<typeof MemberWithEntitySchema>

const PivotSchema = record({
  org_id: uuid,
  focus_group_id: uuid,
  pivot_group_id: uuid,
  pivot_group_name: string,
  pivot_group_sort_name: v.nullable(string),
  pivot_group_flavour: v.nullable(string),
})

export const GroupFlavourPivotSchema = merge(
  PivotSchema,
  entityRecord('mg-model.groups.hierarchy.entities/GroupFlavourPivots', {}),
)

export const GroupFlavourPivotForUserSchema = merge(
  PivotSchema,
  entityRecord('mg-model.groups.hierarchy.entities/GroupFlavourPivotsForUsers', { user_id: uuid }),
)
