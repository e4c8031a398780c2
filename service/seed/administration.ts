// What the administrator finds: her rights, past jobs, invitations in every status, and registered devices.
import type { AdminJobType } from '../../src/model/admin/action'
import { type JobStatus, jobStatusCodes } from '../../src/model/admin/job'
import type { InviteStatus } from '../../src/model/onboarding/invite'
import { permissionKeys } from '../../src/model/permissions/keys'
import { ensureAccount } from '../accounts'
import { exportUsers, newJobRecord } from '../bulkActions'
import { type Data, getOrgUser } from '../data'
import { addInvitation } from '../invitations'
import { orgIds, type Person, userIds } from './ids'
import { getTime, type Line } from './script'

/**
 * Gives Ann two more rights and a device, then writes four past bulk jobs and four invitations
 * into the data it is handed. The two tables hold what differs between the records, and
 * `addAdministration` turns each row into one, with its time worked out against `start`. The staff
 * have to be in the data already, since they are looked up there by their ids.
 */
type When = Line[0]

const jobs: [when: When, type: AdminJobType, status: JobStatus, error?: string][] = [
  ['9d 10:15', 'bulk-log-back-in', 'completed'],
  ['6d 14:02', 'import-org-leavers-from-csv', 'failed', 'Employee 4711: nobody has this id'],
  ['2d 09:30', 'export-org-users-to-csv', 'completed'],
  ['12m', 'import-org-users-from-csv', 'started'],
]

const invitations: [when: When, person: Person, address: string, status: InviteStatus][] = [
  ['400d 09:00', 'ben', 'ben@example.org', 'accepted'],
  ['5d 11:20', 'dan', '+4740000040', 'cancelled'],
  ['3d 08:45', 'dan', 'dan@bounce.example.org', 'notsent'],
  ['1d 16:10', 'dan', 'dan@example.org', 'created'],
]

export function addAdministration(data: Data, start: Date): void {
  const getStaff = (person: Person) => getOrgUser(data, orgIds.ferries, userIds[person])
  const ann = getStaff('ann')
  // A new set replaces the old one, so another account that holds the same set object does not
  // gain these rights.
  ann.auth_role = new Set([...ann.auth_role, permissionKeys.manageAllUserDevices, permissionKeys.manageUserInvites])
  ensureAccount(data, ann).deviceTokens.add('office-tablet')
  ensureAccount(data, getStaff('ben')).deviceTokens.add('bridge-phone')

  for (const [when, type, status, error] of jobs) {
    // The file is made at the moment of this call, so it reflects the people in the data now,
    // although the job is dated two days back.
    const csv = type === 'export-org-users-to-csv' ? exportUsers(data, ann.org_id) : undefined
    // Spreading an undefined error adds nothing, so only the failed job gets an `error` key.
    data.jobs.push({
      record: newJobRecord(ann, type, jobStatusCodes[status], getTime(when, start)),
      csv,
      ...(error && { error }),
    })
  }
  for (const [when, person, address, status] of invitations) {
    addInvitation(data, getStaff(person), address, {
      status,
      created_at: getTime(when, start),
      created_by_user_id: ann.user_id,
    })
  }
}
