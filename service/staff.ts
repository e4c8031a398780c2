// Adding and changing the people of an org, and what has to follow when people come or go.
import { omit } from '../src/model/derive'
import { defaultGlobalMutePreferences } from '../src/model/notifications/mute'
import { findDisplayName } from '../src/model/people/names'
import { type OrgUser, OrgUserSchema, OrgUserUpdateSchema } from '../src/model/people/orgUser'
import { refreshParticipants } from './conversationChanges'
import { refreshHierarchy } from './hierarchy'
import { check } from './http'
import { getNameKeys } from './names'
import type { OrgCall } from './routing'
import { refreshTimelines } from './timelines'

/** These come from other calls, from imports or from the service itself. All else in a record can be changed as it is. */
const fieldsKeptFromUpdates = [
  'org_id',
  'user_id',
  'sort_name',
  'search_key',
  'registered_email',
  'registered_phone',
  'org_email',
  'location_id',
  'function_id',
  'staff_uid',
  'external_id',
  'managed_pic_url',
  'present',
  'active',
  'redacted',
  'first_seen',
  'last_seen',
  'start_date',
  'updated_at',
  'version',
  'attrs',
  'perms',
  'password',
  'password_confirmation',
] as const

export const FieldsForAdminsSchema = omit(OrgUserUpdateSchema, fieldsKeptFromUpdates)
export const ProfileFieldsSchema = omit(FieldsForAdminsSchema, ['managed_name', 'auth_role', 'config'])

export function newOrgUser(fields: Pick<OrgUser, 'org_id' | 'user_id'> & { name: string } & Partial<OrgUser>): OrgUser {
  return {
    'mg-cassandra.model/entity': 'mg-model.orgs.entities/OrgUsers',
    managed_name: fields.name,
    username: null,
    ...getNameKeys(fields.name),
    role: null,
    auth_role: new Set(),
    phone_no: null,
    country_code: null,
    registered_email: [],
    registered_phone: [],
    tz: null,
    location: null,
    skill: [],
    staff_uid: null,
    profile_pic_url: null,
    managed_pic_url: null,
    profile_text: null,
    present: true,
    active: true,
    redacted: false,
    onboarded: false,
    tandcs_accepted: null,
    last_nps: null,
    first_seen: null,
    last_seen: null,
    start_date: null,
    updated_at: new Date(),
    version: null,
    dnd_flag: false,
    dnd_spec: null,
    snooze_until: null,
    mute: defaultGlobalMutePreferences,
    config: null,
    feature: new Set(),
    attrs: null,
    perms: null,
    ...fields,
  }
}

/** Checks the record that results, for an update may hold null in fields where the record may not. */
export function changeOrgUser(orgUser: OrgUser, fields: object): OrgUser {
  const changed = check(OrgUserSchema, { ...orgUser, ...fields })
  return Object.assign(orgUser, changed, getNameKeys(findDisplayName(changed) ?? ''), { updated_at: new Date() })
}

/** To be called after people have joined the org, left it or moved to another group. */
export function refreshStaff(call: OrgCall): void {
  refreshHierarchy(call.data)
  refreshTimelines(call.data)
  for (const thread of call.data.threads.values()) {
    if (thread.conversation.org_id === call.org.id) refreshParticipants(call, thread)
  }
}
