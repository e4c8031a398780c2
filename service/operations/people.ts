// Orgs, their people, and one's own profile.
import * as v from 'valibot'
import { pick, selectFields } from '../../src/model/derive'
import { findDisplayName } from '../../src/model/people/names'
import { OrgUserSchema, OrgUserUpdateSchema } from '../../src/model/people/orgUser'
import { record, string, uuid } from '../../src/model/schema'
import { findOrgUser } from '../data'
import { check, refuse } from '../http'
import { bySortName, getNameKeys } from '../names'
import { inOrg, signedIn } from '../routing'

/** Clients send the whole record back; roles, permissions and what the org manages are not theirs to change. */
const OwnFieldsSchema = pick(OrgUserUpdateSchema, [
  'name',
  'role',
  'location',
  'skill',
  'phone_no',
  'country_code',
  'tz',
  'default_lang',
  'profile_pic_url',
  'profile_text',
  'onboarded',
  'tandcs_accepted',
  'last_nps',
  'dnd_flag',
  'dnd_spec',
  'snooze_until',
  'mute',
  'feature',
])

export const peopleRoutes = [
  ...signedIn({
    'GET users/:me/orgs': ({ data, me }) => data.orgs.filter((org) => findOrgUser(data, org.id, me)),
    'GET users/:me/org-users': ({ data, me }) => data.orgUsers.filter(({ user_id }) => user_id === me),
  }),

  ...inOrg({
    'POST org-users'({ data, org, body }) {
      const ids = body(record({ 'user-ids': v.array(uuid) }))['user-ids']
      return data.orgUsers.filter(({ org_id, user_id }) => org_id === org.id && ids.includes(user_id)).sort(bySortName)
    },

    'POST org-users/:me'({ login, orgUser, body }) {
      const update = body(OrgUserUpdateSchema)
      if (update.password && update.password !== update.password_confirmation) refuse(400, 'The passwords differ')
      // An update may hold null in fields where the record may not.
      const changed = check(OrgUserSchema, { ...orgUser, ...selectFields(OwnFieldsSchema, update) })
      if (update.password) login.account.password = update.password
      const nameKeys = getNameKeys(findDisplayName(changed) ?? '')
      return Object.assign(orgUser, changed, nameKeys, { updated_at: new Date() })
    },

    'POST org-users/:me/resume'({ orgUser, body }) {
      body(record({ platform: v.nullish(string) }))
      orgUser.last_seen = new Date()
      orgUser.first_seen ??= orgUser.last_seen
    },
  }),
]
