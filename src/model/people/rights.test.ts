import { expect, test } from 'vitest'
import { anOrgUser, benId } from '../../../test/support/records'
import { canEditGroups, canEditProfile, canManageDevices, canRedact, canSeeContactDetails } from './rights'

const ben = anOrgUser({ user_id: benId })

test.each([
  [canSeeContactDetails, 'org_user/view_private_contact_details'],
  [canEditProfile, 'org_user/manager_can_update_user_profile'],
  [canRedact, 'org_user/redact-users'],
  [canEditGroups, 'org_user/can_edit_all_groups'],
  [canManageDevices, 'org_user/manage_all_user_devices'],
])('%o asks for the right %j', (can, right) => {
  const viewers = [[], [right]].map((rights) => anOrgUser({ auth_role: new Set(rights) }))
  expect(viewers.map((viewer) => can(viewer, ben))).toEqual([false, true])
})
