import { expect, test } from 'vitest'
import { normalizeEmail, normalizePhone, removeInvisible } from './addresses'

test.each([
  [normalizeEmail, ' Ann@Example.org ', 'ann@example.org'],
  [normalizePhone, ' +44 7700\u00a0900123 ', '+447700900123'],
  [removeInvisible, '\u202a+44\u00a07700\u202c', '+44 7700'],
])('%o makes of %j the text %j', (derive, text, derived) => {
  expect(derive(text)).toBe(derived)
})
