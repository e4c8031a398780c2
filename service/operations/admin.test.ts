/*
 * Drives the admin console and the invitations over HTTP as Ann, who has the rights, and as Ben,
 * who lacks them. An import goes the whole way of upload, submit and job list, and links are
 * followed with the token taken from the newest mail. One test calls the CSV functions directly,
 * without the service.
 */
import * as v from 'valibot'
import { expect, test } from 'vitest'
import { AdminJobSchema } from '../../src/model/admin/job'
import { InvitesResultSchema, SendInviteResultSchema } from '../../src/model/onboarding/results'
import { OrgUserSchema } from '../../src/model/people/orgUser'
import type { SignedInUser } from '../../test/support/standIn'
import { decodeCsv, parseCsv, printCsv } from '../csv'
import { orgPath, withStandIn } from '../fixture'
import { orgIds, userIds } from '../seed/ids'

const { signIn, getUrl, control } = withStandIn()
const consolePath = `${orgPath}/admin-console`
const dansInvites = `${orgPath}/org-users/${userIds.dan}/invites`

/** Gives the job's status. */
async function runImport(ann: SignedInUser, kind: string, csv: string, options = {}) {
  const body = new FormData()
  body.set('file', new File([csv], 'people.csv'))
  const headers = { Authorization: `Token ${ann.token}` }
  // No content type is set here, because fetch has to write the one that names the boundary
  // between the form's parts.
  const upload = await fetch(`${getUrl()}/api/${consolePath}/upload`, { method: 'POST', headers, body })
  const action = {
    action: `import-org-${kind}-from-csv`,
    'file-url': await upload.json(),
    encoding: 'auto',
    ...options,
  }
  await ann.call(v.unknown(), 'POST', `${consolePath}/submit`, action)
  // The job has ended when submit answers, and new jobs are added at the end, so the last one is
  // this import.
  return (await ann.call(v.array(AdminJobSchema), 'GET', `${consolePath}/actions`)).at(-1)?.status
}

test('imports deactivate people, and a file with a fault changes nothing', async () => {
  const ann = await signIn('ann')
  // Takes the first person found for each name. The search also finds inactive people, without
  // which the false values below could not be read.
  const getActive = (...names: string[]) =>
    Promise.all(
      names.map(
        async (q) => (await ann.call(v.array(OrgUserSchema), 'GET', `${consolePath}/any-users?q=${q}`))[0]?.active,
      ),
    )
  // A row that cannot be used fails the whole file, so Ben is still active at the check below. The
  // next file has only 1003 and deactivates Cara.
  expect(await runImport(ann, 'leavers', 'employee-id\n1002\n9999')).toBe(501)
  expect(await runImport(ann, 'leavers', 'employee-id\n1003')).toBe(600)
  expect(await getActive('ben', 'cara')).toEqual([true, false])
  // With this option the file is the full list of staff: Ben is not in it and becomes inactive,
  // Cara is in it and becomes active again. Ann is missing too, but stays active as the one who
  // runs the import.
  const options = { 'deactivate-users?': true, 'deactivate-empty-groups?': false }
  expect(await runImport(ann, 'users', 'employee-id,name\n1003,Cara Doyle', options)).toBe(600)
  expect(await getActive('ann', 'ben', 'cara')).toEqual([true, false, true])
})

test('a CSV file survives quotes, line breaks, formulas and old encodings', () => {
  const rows = [{ name: 'Zoë "Z", the\nsecond', role: '=SUM(A1)', phone: '' }]
  const text = printCsv(rows)
  // The apostrophe makes a spreadsheet take the cell as text and not as a formula. Parsing removes
  // it again, as the comparison below shows.
  expect(text).toContain(",'=SUM")
  // UTF-8 without a mark, Latin-1, and UTF-16 with a byte order mark. In Latin-1 the ë is a single
  // byte that is not valid UTF-8 before a space, which lets the two be told apart.
  for (const bytes of [Buffer.from(text), Buffer.from(text, 'latin1'), Buffer.from(`\ufeff${text}`, 'utf16le')]) {
    expect(parseCsv(decodeCsv(bytes, 'auto'))).toEqual(rows)
  }
})

test('the link of an invitation signs in and accepts it, unless it was revoked', async () => {
  const ann = await signIn('ann')
  const invite = (authaddr: string) =>
    ann.call(SendInviteResultSchema, 'POST', dansInvites, { authtype: 'email', authaddr })
  const getLatest = async () => (await ann.call(InvitesResultSchema, 'GET', dansInvites))[1].invites.at(-1)
  const followLink = async () => {
    // A link such as /m.html?t=abc, split at the equals sign, gives abc as the token.
    const headers = { Authorization: `Token ${(await control().getMails()).at(-1)?.link?.split('=')[1]}` }
    return (await fetch(`${getUrl()}/api/retrieve-user`, { method: 'POST', headers, body: '{}' })).status
  }
  expect((await invite('ben@example.org'))[0]).toBe('onboarding/authaddr-not-unique')
  await invite('wrong@example.org')
  await ann.request('DELETE', `invites/${(await getLatest())?.id}`)
  // No mail has gone out since the revoked invitation, so the newest link is still that one.
  expect(await followLink()).toBe(401)
  await invite('novak@example.org')
  expect(await followLink()).toBe(200)
  expect((await getLatest())?.status).toBe('accepted')
})

test('the token in the address of an export opens it for administrators alone, and opens nothing else', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const jobs = await ann.call(v.array(AdminJobSchema), 'GET', `${consolePath}/actions`)
  const file = `action-result/${jobs.find(({ job_type }) => job_type === 'export-org-users-to-csv')?.run_uuid}`
  // The key travels in the address here, with no Authorization header.
  const open = async (path: string, key: string) =>
    (await fetch(`${getUrl()}/api/${consolePath}/${path}?api_key=${key}`)).status
  expect(await open(file, ann.token)).toBe(200)
  // Ben is known but lacks the right, hence 403, while an empty key names nobody, hence 401. Ann's
  // key gets 401 for the job list, because a key in the address counts for the file alone.
  expect(await open(file, ben.token)).toBe(403)
  expect(await open(file, '')).toBe(401)
  expect(await open('actions', ann.token)).toBe(401)
  expect(JSON.stringify(await control().getRequests())).not.toContain(ann.token)
})

test('without the rights, nothing of administration answers', async () => {
  const ben = await signIn('ben')
  const dan = `${orgPath}/org-users/${userIds.dan}`
  const reads = [
    consolePath,
    `${consolePath}/actions`,
    `${consolePath}/any-users?q=`,
    dansInvites,
    `${dan}/auth-tokens-info`,
  ]
  const writes = [
    `${consolePath}/submit`,
    `${consolePath}/upload`,
    `${consolePath}/action-errors`,
    `${consolePath}/any-users`,
    `${dan}/redact`,
    `${dan}/unredact`,
    `${dan}/reset-password`,
    dansInvites,
  ]
  for (const path of reads) expect((await ben.request('GET', path)).status, path).toBe(403)
  // The empty body does no harm to the console's routes, as they ask for the right before they
  // read it. The path is given to expect so that a failure names it.
  for (const path of writes) expect((await ben.request('POST', path, {})).status, path).toBe(403)
})

test('an admin can make another admin, but no super admin', async () => {
  const ann = await signIn('ann')
  const grant = async (key: string) => {
    const body = { org_id: orgIds.ferries, user_id: userIds.ben, auth_role: [key] }
    return (await ann.request('POST', `${consolePath}/any-users`, body)).status
  }
  // The grants run one after the other, since the second await starts only when the first has
  // ended.
  expect([await grant('org-admin'), await grant('admin-console/super-admin')]).toEqual([200, 403])
})
