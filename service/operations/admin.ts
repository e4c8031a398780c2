// The admin console: figures, bulk jobs, and changing, redacting or resetting any person of the org.
import { randomUUID } from 'node:crypto'
import { AdminActionSchema } from '../../src/model/admin/action'
import { jobStatusCodes } from '../../src/model/admin/job'
import { SearchQuerySchema } from '../../src/model/api/conversations'
import { dayInMs } from '../../src/model/dates'
import { selectFields } from '../../src/model/derive'
import { findDisplayName } from '../../src/model/people/names'
import { type OrgUser, OrgUserUpdateSchema } from '../../src/model/people/orgUser'
import { permissionKeys } from '../../src/model/permissions/keys'
import { canGrantPermission, findPermission } from '../../src/model/permissions/registry'
import { record, uuid } from '../../src/model/schema'
import { ensureAccount } from '../accounts'
import { JobFailure, newJobRecord, runBulkAction } from '../bulkActions'
import { getActiveOrgUsers, getOrgUser, type Job, takeTime } from '../data'
import { Download, refuse } from '../http'
import { bySortName, isFoundBy } from '../names'
import { inOrg, type OrgCall, requirePermission } from '../routing'
import { changeOrgUser, FieldsForAdminsSchema, refreshStaff } from '../staff'

/**
 * A sliding span of 30 days, not a calendar month.
 */
const monthInMs = 30 * dayInMs

/**
 * The right is checked before the handler runs, so a call without it neither reads the body nor
 * changes anything. The result of the check is not looked at: it has to throw to stop the call.
 */
function asAdmin(handle: (call: OrgCall) => unknown) {
  return (call: OrgCall) => {
    requirePermission(call, permissionKeys.orgAdmin)
    return handle(call)
  }
}

function getStats({ data, org }: OrgCall) {
  // One moment serves all figures, both for the comparisons and as the time in the reply.
  const ts = new Date()
  const isRecent = (time: Date | null) => time !== null && ts.getTime() - time.getTime() < monthInMs
  const users = getActiveOrgUsers(data, org.id)
  // Somebody who was never seen has null here and counts as inactive. The inactive are the rest:
  // of 10 users with 7 seen lately, 3.
  const active = users.filter(({ last_seen }) => isRecent(last_seen))
  // Takes the messages of every thread of the org. Further down a set of author ids counts a
  // person once, however much they wrote.
  const messages = [...data.threads.values()]
    .filter(({ conversation }) => conversation.org_id === org.id)
    .flatMap((thread) => thread.messages)
  const counts = {
    'user-counts': users.length,
    'users-active-in-last-30-days': active.length,
    'users-inactive-for-30+days': users.length - active.length,
    'email-invites-sent': data.invitations.filter(
      ({ invite }) => invite.org_id === org.id && invite.authtype === 'email' && invite.status !== 'notsent',
    ).length,
    'engaging-users-count': new Set(
      messages.filter(({ message_time }) => isRecent(message_time)).map(({ author_id }) => author_id),
    ).size,
  }
  // Turns each figure into a series with one entry, so 7 becomes [{ value: 7, ts }].
  return { stats: Object.fromEntries(Object.entries(counts).map(([key, value]) => [key, [{ value, ts }]])) }
}

/** The job has ended by the time the call is answered. */
function submit(call: OrgCall): void {
  // Stands outside the try, so a body that does not fit is refused and leaves no job behind.
  const request = call.body(AdminActionSchema)
  const toRecord = (status: number) => ({
    ...newJobRecord(call.orgUser, request.action, status, takeTime(call.data)),
    job_args: request,
  })
  try {
    // The action runs before toRecord is called and before the push, so a failing action cannot
    // leave a completed job.
    call.data.jobs.push({ csv: runBulkAction(call, request), record: toRecord(jobStatusCodes.completed) })
  } catch (error) {
    // Only a JobFailure becomes a failed job, and the call itself still succeeds: the client
    // learns of it from the job list. Other errors go on to the caller and leave no record.
    if (!(error instanceof JobFailure)) throw error
    call.data.jobs.push({ error: error.message, record: toRecord(jobStatusCodes.failed) })
  }
}

/**
 * All reading of jobs goes through this filter, so the run id of another org's job ends in a 404.
 */
const getJobs = ({ data, org }: OrgCall) => data.jobs.filter((job) => job.record.org_id === org.id)

function getJob(call: OrgCall, runId: string | undefined): Job {
  return getJobs(call).find((job) => job.record.run_uuid === runId) ?? refuse(404, 'No such job')
}

function getNamedUser({ data, org, params }: OrgCall): OrgUser {
  return getOrgUser(data, org.id, params.userId)
}

/** Some rights can be given or taken away by a super admin only. */
function requireGrantable({ orgUser }: OrgCall, before: ReadonlySet<string>, after: ReadonlySet<string>): void {
  // Looks at both sets, as taking a right away needs the same permission as giving it. From {a, b}
  // to {b, c}, a and c have changed and b has not.
  for (const key of [...before, ...after]) {
    const changed = before.has(key) !== after.has(key) && findPermission(key)
    if (changed && !canGrantPermission(orgUser, changed)) refuse(403, `Not permitted to grant ${key}`)
  }
}

export const adminRoutes = inOrg({
  'GET admin-console': asAdmin(getStats),
  'POST admin-console/submit': asAdmin(submit),
  'GET admin-console/actions': asAdmin((call) => getJobs(call).map((job) => job.record)),

  'POST admin-console/action-errors': asAdmin((call) => {
    const { error, record: run } = getJob(call, call.body(record({ run_uuid: uuid })).run_uuid)
    // The record's id goes out under the name ts.
    const { org_id, user_id, job_type, run_uuid, id: ts } = run
    return { error: error ? { org_id, user_id, job_type, run_uuid, ts, error } : null }
  }),

  'GET admin-console/action-result/:runId': asAdmin((call) => {
    // A job without a file gives 404, but an empty text would still be sent, as only null and
    // undefined are replaced.
    const csv = getJob(call, call.params.runId).csv ?? refuse(404, 'The job has made no file')
    return new Download('users.csv', 'text/csv; charset=utf-8', csv)
  }),

  'GET admin-console/any-users': asAdmin(({ data, org, query }) => {
    const { q, limit = 50 } = query(SearchQuerySchema)
    // Does not ask whether the person is active, so that deactivated people can be found and
    // changed.
    const fits = (user: OrgUser) => user.org_id === org.id && isFoundBy(q, findDisplayName(user) ?? null)
    // The filter makes a new array, so sorting leaves the stored order alone. The limit comes
    // last, to cut the sorted list.
    return data.orgUsers.filter(fits).sort(bySortName).slice(0, limit)
  }),

  'POST admin-console/any-users': asAdmin((call) => {
    const update = call.body(OrgUserUpdateSchema)
    const user = getOrgUser(call.data, call.org.id, update.user_id)
    // Has to come before the change, as it compares with the stored roles. When the update names
    // no roles, the set is compared with itself and nothing needs granting.
    requireGrantable(call, user.auth_role, update.auth_role ?? user.auth_role)
    return changeOrgUser(user, selectFields(FieldsForAdminsSchema, update))
  }),

  'POST org-users/:userId/reset-password': asAdmin((call) => {
    // The old password stops fitting, and the random one is not part of the reply.
    ensureAccount(call.data, getNamedUser(call)).password = randomUUID()
  }),

  // Whoever rejects the terms redacts their own account, which takes no right.
  'POST org-users/:userId/redact'(call) {
    if (call.params.userId !== call.me) requirePermission(call, permissionKeys.redactUsers)
    changeOrgUser(getNamedUser(call), { redacted: true })
    refreshStaff(call)
    return {}
  },

  'POST org-users/:userId/unredact'(call) {
    requirePermission(call, permissionKeys.redactUsers)
    // Also sets active, so somebody who was inactive before being redacted is active afterwards.
    const unredacted = changeOrgUser(getNamedUser(call), { redacted: false, active: true })
    refreshStaff(call)
    return { unredacted }
  },
})
