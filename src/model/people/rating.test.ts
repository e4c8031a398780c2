import { expect, test } from 'vitest'
import { anOrg, anOrgUser } from '../../../test/support/records'
import { isRatingDue } from './rating'

const today = new Date('2024-03-31T15:00Z')
const asking = anOrg({ feature: new Set(['nps']) })

test.each([
  // first seen, last answer, active, due
  ['2024-02-29T00:00Z', null, true, false],
  ['2024-02-28T23:59Z', null, true, true],
  ['2020-01-01', null, false, false],
  [null, null, true, false],
  ['2020-01-01', '2023-09-30T00:00Z', true, false],
  [null, '2023-09-29T23:59Z', false, true],
])('on 31 March, first seen %s, last answer %s, active %s: due is %s', (seen, answered, active, isDue) => {
  const toDate = (text: string | null) => (text === null ? null : new Date(text))
  const user = anOrgUser({ first_seen: toDate(seen), last_nps: toDate(answered), active })
  expect(isRatingDue(asking, user, today)).toBe(isDue)
  expect(isRatingDue(anOrg(), user, today)).toBe(false)
})
