// What the bulk actions of the admin console do. A file with a fault fails its job before anything is changed.
import { randomUUID } from 'node:crypto'
import type { AdminAction, CsvEncoding } from '../src/model/admin/action'
import type { AdminJob } from '../src/model/admin/job'
import { isEmailLike } from '../src/model/onboarding/recoverLogin'
import { normalizeEmail, normalizePhone } from '../src/model/people/addresses'
import { findDisplayName } from '../src/model/people/names'
import type { OrgUser } from '../src/model/people/orgUser'
import type { Uuid } from '../src/model/schema'
import { findOtherOwner, isPhoneLike } from './accounts'
import { type CsvRow, decodeCsv, parseCsv, printCsv } from './csv'
import { type Data, getActiveOrgUsers } from './data'
import { refuse } from './http'
import { addInvitation, deliver } from './invitations'
import type { OrgCall } from './routing'
import { changeOrgUser, newOrgUser, refreshStaff } from './staff'

/**
 * Stands for a fault in what a file says. A file that does not exist and an action that is not run
 * go through refuse instead.
 */
export class JobFailure extends Error {}

/**
 * Never returns, so it can stand after ?? or in a conditional where a value is expected.
 */
function fail(row: CsvRow, reason: string): never {
  throw new JobFailure(`Employee ${row['employee-id'] || 'without an id'}: ${reason}`)
}

export function exportUsers(data: Data, orgId: Uuid): string {
  // These are the columns that importUsers reads, so an export can serve as an import. Somebody
  // without a staff_uid gets an empty id, though, which readRows turns down. Of several addresses
  // only the first is written.
  return printCsv(
    getActiveOrgUsers(data, orgId).map((user) => ({
      'employee-id': user.staff_uid ?? '',
      name: user.managed_name ?? findDisplayName(user) ?? '',
      role: user.role ?? '',
      email: user.registered_email[0] ?? '',
      phone: user.registered_phone[0] ?? '',
    })),
  )
}

function readRows({ data }: OrgCall, fileUrl: string, encoding: CsvEncoding, required: string[]): CsvRow[] {
  const file = data.files.get(fileUrl) ?? refuse(400, 'No such file')
  const rows = parseCsv(decodeCsv(Buffer.from(file.content), encoding))
  if (rows.length === 0) throw new JobFailure('The file has no rows')
  for (const row of rows) {
    // A missing column and an empty cell are treated alike. All rows are checked before the first
    // is handed on.
    for (const column of ['employee-id', ...required])
      if (!row[column]) fail(row, `the column "${column}" is missing or empty`)
  }
  return rows
}

function findEmployee({ data, org }: OrgCall, row: CsvRow): OrgUser | undefined {
  // Looks among inactive people as well, so somebody who comes back is found and updated instead
  // of being added a second time.
  return data.orgUsers.find(({ org_id, staff_uid }) => org_id === org.id && staff_uid === row['employee-id'])
}

const getEmployee = (call: OrgCall, row: CsvRow) => findEmployee(call, row) ?? fail(row, 'nobody has this id')

function readAddress({ data }: OrgCall, row: CsvRow, user: OrgUser, text: string): string {
  // What does not look like an email address is taken for a phone number. The check comes after
  // normalizing, so text that is neither fails there. The message quotes the file's own spelling,
  // while the normalized one is returned.
  const address = isEmailLike(text) ? normalizeEmail(text) : normalizePhone(text)
  if (!isEmailLike(address) && !isPhoneLike(address)) fail(row, `${text} is not a valid address`)
  return findOtherOwner(data, user, address) ? fail(row, `${text} belongs to somebody else`) : address
}

/** Adds those who are new to the org's root group, and updates the others. Gives all the people of the file. */
function importUsers(call: OrgCall, rows: CsvRow[]): OrgUser[] {
  const { data, org } = call
  // This pass only works out the changes, and the loop further down carries them out. A row that
  // fails throws here, so a fault in the last row still leaves everybody as they were.
  const changes = rows.map((row) => {
    const { 'employee-id': staff_uid = '', name = '', role, email, phone } = row
    // find gives the first row with this id. With the ids 7, 8, 7 the third row finds the first
    // instead of itself and fails.
    if (rows.find((other) => other['employee-id'] === staff_uid) !== row) fail(row, 'the id is used twice')
    const user = findEmployee(call, row) ?? newOrgUser({ org_id: org.id, user_id: randomUUID(), name, staff_uid })
    // Adds to the known addresses and never takes one away. The Set drops an address that is
    // already there, and an empty cell leaves the list as it is.
    const add = (known: readonly string[], text = '') =>
      text ? [...new Set([...known, readAddress(call, row, user, text)])] : known
    const addresses = {
      registered_email: add(user.registered_email, email),
      registered_phone: add(user.registered_phone, phone),
    }
    // A name that the person chose stays; one that came from the org follows the file.
    const names = { managed_name: name, name: user.name === user.managed_name ? name : user.name }
    // An empty role keeps the old one. Being in the file makes an inactive person active again.
    return { user, fields: { ...names, ...addresses, role: role || user.role, active: true } }
  })
  // The root is the org's group without a parent. If there is none, new people are still added,
  // but to no group.
  const root = data.groups.find(({ group, parentId }) => group.org_id === org.id && !parentId)
  for (const { user, fields } of changes) {
    changeOrgUser(user, fields)
    // Somebody who was already known keeps their groups; only a record made by newOrgUser goes on
    // to be added.
    if (data.orgUsers.includes(user)) continue
    data.orgUsers.push(user)
    root?.userIds.push(user.user_id)
  }
  // These are the very objects that the data holds, which lets runBulkAction look for them with
  // includes.
  return changes.map(({ user }) => user)
}

/** Never the administrator who runs the job, who could not undo it. */
function deactivate(call: OrgCall, users: OrgUser[]): void {
  for (const user of users) if (user !== call.orgUser) changeOrgUser(user, { active: false })
}

function disableEmptyGroups({ data, org }: OrgCall): void {
  // Goes by the count as it stands, so it must run after the staff are refreshed. It never enables
  // a group again.
  for (const { group } of data.groups) if (group.org_id === org.id && group.user_count === 0) group.disabled = true
}

function inviteAll(call: OrgCall, rows: CsvRow[]): void {
  // Every person and address is checked before the first invitation goes out, so a bad row means
  // that nobody is invited.
  const invitees = rows.map((row) => {
    const user = getEmployee(call, row)
    return { user, address: readAddress(call, row, user, row.authaddr ?? '') }
  })
  for (const { user, address } of invitees)
    deliver(call, addInvitation(call.data, user, address, { created_by_user_id: call.me }))
}

/** Gives the file of an export. */
export function runBulkAction(call: OrgCall, request: AdminAction): string | undefined {
  switch (request.action) {
    case 'export-org-users-to-csv':
      return exportUsers(call.data, call.org.id)
    case 'send-tolvar-invite':
      inviteAll(call, readRows(call, request['file-url'], 'auto', ['authaddr']))
      return undefined
    case 'import-org-joiners-from-csv':
      importUsers(call, readRows(call, request['file-url'], request.encoding, ['name']))
      refreshStaff(call)
      return undefined
    case 'import-org-leavers-from-csv':
      // The whole list is looked up before deactivate begins, so one unknown id fails the job with
      // nobody deactivated.
      deactivate(
        call,
        readRows(call, request['file-url'], request.encoding, []).map((row) => getEmployee(call, row)),
      )
      refreshStaff(call)
      return undefined
    case 'import-org-users-from-csv': {
      const listed = importUsers(call, readRows(call, request['file-url'], request.encoding, ['name']))
      // Read after the import, when the people of the file are active. If A, B and C were active
      // and the file lists A and a new D, then B and C are unlisted.
      const unlisted = getActiveOrgUsers(call.data, call.org.id).filter((user) => !listed.includes(user))
      if (request['deactivate-users?']) deactivate(call, unlisted)
      refreshStaff(call)
      if (request['deactivate-empty-groups?']) disableEmptyGroups(call)
      return undefined
    }
    default:
      return refuse(400, 'The stand-in does not run this action')
  }
}

/**
 * The month is taken in UTC: a job started at 00:30 on the first of March, two hours ahead of UTC,
 * counts as February.
 */
export function newJobRecord(
  { org_id, user_id }: OrgUser,
  job_type: AdminJob['job_type'],
  status: number,
  time: Date,
): AdminJob {
  const ids = { id: randomUUID(), run_uuid: randomUUID(), org_id, user_id }
  return {
    ...ids,
    job_type,
    job_args: null,
    status,
    year_month: time.toISOString().slice(0, 7),
    started_at: time,
    updated_at: time,
  }
}
