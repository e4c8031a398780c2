// Changes to the alert settings in the user's own profile. They show at once, and are saved in a step of their own.
import type { State } from '../core/store'
import { withBranch } from '../core/values'
import type { OrgUser } from '../model/people/orgUser'
import type { AlertChanges } from './org/activity'
import { findOrgState, updateSelectedOrgState } from './org/orgState'
import { findOwnProfile } from './org/profile'

export function changeAlertSettings(state: State, change: (profile: OrgUser) => AlertChanges): State {
  const profile = findOwnProfile(state)
  if (!profile) return state
  const changes = change(profile)
  const orgUsers = { ...state.user.orgUsers, [profile.org_id]: { ...profile, ...changes } }
  return updateSelectedOrgState(withBranch(state, 'user', { orgUsers }), (org) =>
    withBranch(org, 'doNotDisturbView', { unsent: { ...org.doNotDisturbView.unsent, ...changes } }),
  )
}

/** On-boarding saves the choice of alerts at its end, so a profile that arrives before then does not have it yet. */
export function withOnBoardingAlerts(state: State, received: OrgUser): OrgUser {
  if (received.onboarded) return received
  return { ...received, ...findOrgState(state, received.org_id)?.doNotDisturbView.unsent }
}
