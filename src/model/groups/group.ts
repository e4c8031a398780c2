// A group of an organisation, the forms in which one is written, and one member's membership of it.
import * as v from 'valibot'
import { extend, partial, pick } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { MutePreferencesSchema } from '../notifications/mute'
import {
  EntityAttributesSchema,
  HeritableAttributeDefinitionSchema,
  HeritablePermissionDefinitionSchema,
  InheritedPermissionsSchema,
} from '../permissions/rule'
import { boolean, type Infer, instant, integer, nonNegativeInteger, record, setOf, string, uuid } from '../schema'

/** A group without a flavour is an ad-hoc group. */
export const GroupFlavourSchema = v.picklist(['org_user__org_id', 'org_user__location_id', 'org_user__function_id'])
export type GroupFlavour = Infer<typeof GroupFlavourSchema>

export const UserCountsSchema = record(
  { all: nonNegativeInteger },
  { key: nonNegativeInteger, value: nonNegativeInteger },
)

export const GroupSchema = entityRecord('mg-model.groups.entities/Groups', {
  org_id: uuid,
  id: uuid,
  name: string,
  sort_name: string,
  join_policy: string,
  visibility: string,
  flavour: v.nullable(GroupFlavourSchema),
  role: v.nullable(string),
  abstract_org_level: v.nullable(integer),
  member_count: v.nullable(integer),
  user_count: v.nullable(integer),
  user_counts: v.nullable(UserCountsSchema),
  creator_id: v.nullable(uuid),
  disabled: v.nullable(boolean),
  redacted: v.nullable(boolean),
  updated_at: v.nullable(instant),
  version: v.nullable(uuid),
  external_uid: v.nullable(string),
  profile_pic_url: v.nullable(string),
  managed_pic_url: v.nullable(string),
  profile_text: v.nullable(string),
  search_key: v.optional(setOf(string)),
  import_source_ids: v.nullish(v.array(uuid)),
  attrs: v.nullable(EntityAttributesSchema),
  h_attrs: v.nullable(setOf(HeritableAttributeDefinitionSchema)),
  h_perms: v.nullable(setOf(HeritablePermissionDefinitionSchema)),
  perms: v.nullable(InheritedPermissionsSchema),
})
export type Group = Infer<typeof GroupSchema>

export const GroupInputSchema = extend(GroupSchema, { id: v.nullable(uuid) })

export const GroupPicSchema = pick(GroupSchema, ['id', 'org_id', 'profile_pic_url'])
export type GroupPic = Infer<typeof GroupPicSchema>

export const GroupPicReplySchema = partial(GroupPicSchema, ['profile_pic_url'])
export type GroupPicReply = Infer<typeof GroupPicReplySchema>

export const GroupCreationSchema = extend(
  partial(GroupSchema, [
    'id',
    'creator_id',
    'flavour',
    'user_count',
    'member_count',
    'user_counts',
    'updated_at',
    'attrs',
    'perms',
    'redacted',
  ]),
  { sort_name: v.nullish(string), user_ids: setOf(uuid) },
)
export type GroupCreation = Infer<typeof GroupCreationSchema>

export const UserGroupSchema = entityRecord('mg-model.groups.entities/MemberGroups', {
  org_id: uuid,
  member_id: uuid,
  member_type: string,
  member_external_uid: v.nullable(string),
  group_id: uuid,
  group_name: string,
  group_sort_name: string,
  group_search_key: setOf(string),
  group_flavour: v.nullable(GroupFlavourSchema),
  group_role: v.nullable(string),
  group_external_uid: v.nullable(string),
  group_euid_member_euid: v.nullable(string),
  group_h_attrs: v.nullable(setOf(HeritableAttributeDefinitionSchema)),
  group_h_perms: v.nullable(setOf(HeritablePermissionDefinitionSchema)),
  member_flavour_group_order: v.nullable(integer),
  role: setOf(string),
  mute: MutePreferencesSchema,
  created_at: v.nullish(instant),
  import_source_ids: v.nullish(v.array(uuid)),
})
export type UserGroup = Infer<typeof UserGroupSchema>
