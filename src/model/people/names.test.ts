import { expect, test } from 'vitest'
import { findDisplayName, getLastName, normalizeEmail, normalizeName, normalizePhone } from './names'

test("a person's own name goes before the managed one, unless it is empty", () => {
  expect(findDisplayName({ name: 'Annie', managed_name: 'Ann Archer' })).toBe('Annie')
  expect(findDisplayName({ name: '', managed_name: 'Ann Archer' })).toBe('Ann Archer')
  expect(findDisplayName({ name: null, managed_name: '' })).toBeUndefined()
  expect(findDisplayName({ name: null, managed_name: null, redacted: true })).toBe('Account redacted')
})

test.each([
  [normalizeName, ' Émile MÜLLER ', 'emile muller'],
  [getLastName, 'Ann  Archer', 'Archer'],
  [getLastName, 'Ann ', 'Ann'],
  [getLastName, '', ''],
  [normalizeEmail, ' Ann@Example.org ', 'ann@example.org'],
  [normalizePhone, ' +44 7700\u00a0900123 ', '+447700900123'],
])('%o makes of %j the text %j', (derive, text, derived) => {
  expect(derive(text)).toBe(derived)
})
