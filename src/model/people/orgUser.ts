// A person's membership and profile in one organisation, and the shorter copies of it that other records carry.
import * as v from 'valibot'
import { extend, merge, nullishFields, omit, partial, pick } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { MutePreferencesSchema } from '../notifications/mute'
import { EntityAttributesSchema, InheritedPermissionsSchema } from '../permissions/rule'
import {
  boolean,
  type Infer,
  instant,
  integer,
  keyword,
  mapOf,
  nonEmptyString,
  record,
  setOf,
  setting,
  string,
  uuid,
} from '../schema'
import { DoNotDisturbSpecSchema, hasValidDndSettings } from './doNotDisturb'

const OrgUserConfigSchema = record({ 'broadcast-only-msg': setting(nonEmptyString) })

export const OrgUserSchema = entityRecord('mg-model.orgs.entities/OrgUsers', {
  org_id: uuid,
  user_id: uuid,
  name: v.nullable(string),
  managed_name: v.nullable(string),
  username: v.nullable(string),
  sort_name: v.nullable(string),
  search_key: setOf(string),
  role: v.nullable(string),
  auth_role: setOf(string),
  phone_no: v.nullable(string),
  country_code: v.nullable(string),
  registered_email: v.array(string),
  registered_phone: v.array(string),
  org_email: v.nullish(string),
  tz: v.nullable(string),
  default_lang: v.nullish(string),
  location: v.nullable(string),
  location_id: v.optional(v.array(uuid)),
  function_id: v.optional(v.array(uuid)),
  skill: v.array(string),
  staff_uid: v.nullable(string),
  external_id: v.nullish(mapOf(keyword, string)),
  import_source_ids: v.nullish(v.array(uuid)),
  profile_pic_url: v.nullable(string),
  managed_pic_url: v.nullable(string),
  profile_text: v.nullable(string),
  present: boolean,
  active: v.nullable(boolean),
  redacted: v.nullable(boolean),
  onboarded: v.nullable(boolean),
  tandcs_accepted: v.nullable(instant),
  last_nps: v.nullable(instant),
  first_seen: v.nullable(instant),
  last_seen: v.nullable(instant),
  start_date: v.nullable(instant),
  updated_at: instant,
  version: v.nullable(uuid),
  dnd_flag: v.nullable(boolean),
  dnd_spec: v.nullable(DoNotDisturbSpecSchema),
  snooze_until: v.nullable(instant),
  mute: MutePreferencesSchema,
  config: v.nullable(OrgUserConfigSchema),
  feature: setOf(string),
  attrs: v.nullable(EntityAttributesSchema),
  perms: v.nullable(InheritedPermissionsSchema),
})
export type OrgUser = Infer<typeof OrgUserSchema>

export const OrgUserUpdateSchema = extend(
  nullishFields(omit(OrgUserSchema, ['import_source_ids', 'mg-cassandra.model/entity'])),
  { org_id: uuid, user_id: uuid, password: v.nullish(string), password_confirmation: v.nullish(string) },
)
export type OrgUserUpdate = Infer<typeof OrgUserUpdateSchema>

export const ValidOrgUserUpdateSchema = v.pipe(
  OrgUserUpdateSchema,
  v.check((update) => hasValidDndSettings(update), 'valid-dnd-settings?'),
)

const CopiedFieldsSchema = partial(
  pick(OrgUserSchema, [
    'mg-cassandra.model/entity',
    'name',
    'username',
    'sort_name',
    'search_key',
    'first_seen',
    'dnd_flag',
    'snooze_until',
    'profile_pic_url',
    'tz',
    'dnd_spec',
    'mute',
    'external_id',
  ]),
  ['mute'],
)

const DerivedNamesSchema = record({
  last_name: v.nullable(string),
  name_normalized: v.nullable(string),
  last_name_normalized: v.nullable(string),
  username_normalized: v.nullable(string),
})

/** The copy of an org user that a participant carries. */
export const OrgUserDenormSchema = merge(CopiedFieldsSchema, DerivedNamesSchema)
export type OrgUserDenorm = Infer<typeof OrgUserDenormSchema>

/** A whole org user, or one rebuilt from a copy: so `mute`, which a copy may lack, is not required. */
export const PartialOrgUserSchema = merge(
  partial(merge(OrgUserSchema, DerivedNamesSchema)),
  extend(CopiedFieldsSchema, { org_id: uuid, user_id: uuid }),
)
export type PartialOrgUser = Infer<typeof PartialOrgUserSchema>

export const NetPromoterScoreSchema = v.pipe(
  integer,
  v.check((score) => score >= 1 && score <= 5, 'between 1 and 5 (inclusive)'),
)

/** The groups that say where a person works, and as what. */
export function getHomeGroupIds({
  location_id = [],
  function_id = [],
}: Pick<OrgUser, 'location_id' | 'function_id'>): string[] {
  return [...location_id, ...function_id]
}

/** A record whose name is null is sent without the field. */
export function withoutMissingName<Person extends { name?: string | null | undefined }>(person: Person) {
  return { ...person, name: person.name ?? undefined }
}
