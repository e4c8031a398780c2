import { expect, it } from 'vitest'
import { getRefusedPlaces } from '../../../test/support/refusals'
import { parse } from '../schema'
import { AdminActionSchema } from './action'
import { AdminConsoleReplySchema, findJobStatus } from './job'

const bulk = { action: 'bulk-invite-all-non-onboarded', 'auth-type-preference': 'sms-only' }
const csv = { 'file-url': '/a.csv', encoding: 'auto' }

it.each([
  [{ ...bulk, 'max-num-invites': 9 }, ''],
  [{ ...bulk, 'max-num-invites': 10 }, 'max-num-invites'],
  [{ ...csv, action: 'import-org-joiners-from-csv' }, ''],
  [{ ...csv, action: 'import-org-users-from-csv' }, 'deactivate-users? deactivate-empty-groups?'],
  [{ action: 'manage-group-permissions' }, '(whole)'],
])('checks action %# by its type', (action, places) => {
  expect(getRefusedPlaces(AdminActionSchema, action)).toBe(places)
})

it('reads the times of the statistics and keeps the rest of the reply', () => {
  const ts = '2024-03-05T14:07:09.120Z'
  expect(parse(AdminConsoleReplySchema, { stats: { users: [{ value: 1, ts }] }, since: ts })).toStrictEqual({
    ok: true,
    value: { stats: { users: [{ value: 1, ts: new Date(ts) }] }, since: ts },
  })
})

it.each([
  [{}, {}],
  [{ stats: { share: [{ value: 0.5 }] } }, { share: [{ value: 0.5 }] }],
])('takes the statistics of %j unchecked', (reply, stats) => {
  expect(parse(AdminConsoleReplySchema, reply)).toEqual({ ok: true, value: { stats } })
})

it('names a job status by its code', () => {
  expect([600, 503, 200].map(findJobStatus)).toEqual(['completed', 'timeout', undefined])
})
