// Orgs, their people, and changing a profile.
import { RatingSchema, ResumeSchema } from '../../src/model/api/account'
import { PeopleByIdQuerySchema } from '../../src/model/api/directory'
import { selectFields } from '../../src/model/derive'
import { type OrgUser, ValidOrgUserUpdateSchema } from '../../src/model/people/orgUser'
import { permissionKeys } from '../../src/model/permissions/keys'
import { type Data, getOrgUser, isActive } from '../data'
import { refuse } from '../http'
import { bySortName } from '../names'
import { inOrg, requirePermission, signedIn } from '../routing'
import { changeOrgUser, ProfileFieldsSchema } from '../staff'

/**
 * An org in which the person is no longer active drops out of both lists, since the orgs are
 * derived from this one.
 */
function getOwnOrgUsers(data: Data, me: string): OrgUser[] {
  return data.orgUsers.filter((orgUser) => orgUser.user_id === me && isActive(orgUser))
}

/**
 * Names are unique within an org, not across orgs. The test for an empty name is needed because
 * several people may have none and would match each other. Sending one's own present name again is
 * allowed.
 */
function refuseTakenUsername(data: Data, orgUser: OrgUser, username: string | null | undefined): void {
  const holder = data.orgUsers.find((other) => other.org_id === orgUser.org_id && other.username === username)
  if (username && holder && username !== orgUser.username) refuse(400, 'The username is taken')
}

export const peopleRoutes = [
  ...signedIn({
    'GET users/:me/orgs': ({ data, me }) =>
      data.orgs.filter((org) => getOwnOrgUsers(data, me).some(({ org_id }) => org_id === org.id)),
    'GET users/:me/org-users': ({ data, me }) => getOwnOrgUsers(data, me),
  }),

  ...inOrg({
    'POST org-users'({ data, org, body }) {
      // Ids from other orgs or without a match are left out silently, and the order is by name,
      // not that of the request. `filter` makes a new array, so sorting it leaves the stored list
      // as it was.
      const ids = new Set(body(PeopleByIdQuerySchema)['user-ids'])
      return data.orgUsers.filter(({ org_id, user_id }) => org_id === org.id && ids.has(user_id)).sort(bySortName)
    },

    'POST org-users/:userId'(call) {
      const orgUser = getOrgUser(call.data, call.org.id, call.params.userId)
      const update = call.body(ValidOrgUserUpdateSchema)
      refuseTakenUsername(call.data, orgUser, update.username)
      // Compares the objects themselves, so both lookups must return the stored record; a copy
      // would send people changing their own profile into the manager's branch. That branch
      // returns early and never reaches the password.
      if (orgUser !== call.orgUser) {
        requirePermission(call, permissionKeys.managerCanUpdateUserProfile)
        return changeOrgUser(orgUser, selectFields(ProfileFieldsSchema, update))
      }
      // Checked before the profile changes, so differing passwords leave everything as it was. An
      // update without a password skips this.
      if (update.password && update.password !== update.password_confirmation) refuse(400, 'The passwords differ')
      changeOrgUser(orgUser, selectFields(ProfileFieldsSchema, update))
      // The password belongs to the account behind the login, not to the org user.
      if (update.password) call.login.account.password = update.password
      return orgUser
    },

    'POST org-users/:me/nps-response'({ orgUser, body }) {
      // Called for its check alone: a malformed body is refused, and what the profile keeps is the
      // time of the response.
      body(RatingSchema)
      changeOrgUser(orgUser, { last_nps: new Date() })
    },

    'POST org-users/:me/resume'({ orgUser, body }) {
      body(ResumeSchema)
      orgUser.last_seen = new Date()
      // Set on the first resume only, where it equals `last_seen`; later calls move just
      // `last_seen`.
      orgUser.first_seen ??= orgUser.last_seen
    },
  }),
]
