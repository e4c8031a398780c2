// What a person may do with a colleague's account or a group. Most of these rights come with a role alone.
import { hasPermission } from '../permissions/check'
import { permissionKeys as keys } from '../permissions/keys'
import type { Uuid } from '../schema'
import type { PartialOrgUser } from './orgUser'

type Person = Pick<PartialOrgUser, 'auth_role' | 'perms' | 'attrs' | 'onboarded' | 'redacted'> & {
  org_id?: Uuid | undefined
  user_id?: Uuid | undefined
}

export type InviteAction = 'send' | 'resend' | 'view' | 'revoke'

const everyInviteAction: readonly InviteAction[] = ['send', 'resend', 'view', 'revoke']

function hasRole(person: Person, role: string): boolean {
  return person.auth_role?.has(role) === true
}

export function canEditProfile(viewer: Person, person: Person): boolean {
  return viewer.user_id === person.user_id || hasRole(viewer, keys.managerCanUpdateUserProfile)
}

export function canSeeContactDetails(viewer: Person): boolean {
  return hasRole(viewer, keys.viewPrivateContactDetails)
}

export function canRedact(viewer: Person, person: Person): boolean {
  return viewer.user_id !== person.user_id && !person.redacted && hasPermission(viewer, keys.redactUsers)
}

export function canEditGroups(viewer: Person): boolean {
  return hasRole(viewer, keys.editAllGroups)
}

export function getInvitePermissions(viewer: Person, person: Person): readonly InviteAction[] {
  if (viewer.org_id !== person.org_id) return []
  if (hasRole(viewer, keys.manageAllUserDevices)) return everyInviteAction
  const mayInvite = hasRole(viewer, keys.manageUserInvites) || hasRole(viewer, keys.manageNewUserDevices)
  if (!mayInvite || viewer.user_id === person.user_id) return []
  return person.onboarded ? ['resend', 'view'] : everyInviteAction
}

export function isOrgAdmin(person: Person | undefined): boolean {
  return !!person && hasRole(person, keys.orgAdmin)
}

/** There is a right of its own for people who have never signed in. */
export function canManageDevices(viewer: Person, person?: Pick<PartialOrgUser, 'first_seen'>): boolean {
  const isNew = person?.first_seen === null
  return hasPermission(viewer, keys.manageAllUserDevices) || (isNew && hasPermission(viewer, keys.manageNewUserDevices))
}
