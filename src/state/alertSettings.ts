// Changes to the alert settings in the user's own profile. They show at once, and are saved in a step of their own.
import type { State } from '../core/store'
import { withBranch } from '../core/values'
import type { OrgUser } from '../model/people/orgUser'
import { type OrgUserChange, withChange } from '../model/people/orgUserChange'
import { type OrgState, updateSelectedOrgState } from './org/orgState'
import { findOwnProfile } from './org/profile'

export function changeAlertSettings(state: State, change: (profile: OrgUser) => OrgUserChange): State {
  const profile = findOwnProfile(state)
  if (!profile) return state
  const changes = change(profile)
  const orgUsers = { ...state.user.orgUsers, [profile.org_id]: withChange(profile, changes) }
  return updateSelectedOrgState(withBranch(state, 'user', { orgUsers }), (org) =>
    withBranch(org, 'doNotDisturbView', { unsaved: withChange(org.doNotDisturbView.unsaved, changes) }),
  )
}

/** A record that arrives does not have them yet. */
export function withUnsavedAlerts(org: OrgState | undefined, received: OrgUser): OrgUser {
  return withChange(received, org?.doNotDisturbView.unsaved ?? {})
}
