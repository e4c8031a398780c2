import { expect, it } from 'vitest'
import { getRefusedPlaces } from '../../../test/support/refusals'
import { SendInviteResultSchema } from './results'

it.each([
  ['sms', '+44-7700-900123', ''],
  ['sms', '447700900123', '1.authaddr'],
  ['sms', '+44-', '1.authaddr'],
  ['sms', { 'country-code': 'GB', phone: '07700' }, ''],
  ['sms', { 'country-code': 'XX', phone: '07700' }, '1.authaddr.country-code'],
  ['email', 'ann', ''],
  ['fax', '+44', '1'],
])('checks the %s address %j in a result', (authtype, authaddr, places) => {
  expect(getRefusedPlaces(SendInviteResultSchema, ['onboarding/invalid-authaddr', { authtype, authaddr }])).toBe(places)
})
