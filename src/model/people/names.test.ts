import { expect, test } from 'vitest'
import { findDisplayName, findUsernameBeside, getLastName, normalizeName } from './names'

test("a person's own name goes before the managed one, unless it is empty", () => {
  expect(findDisplayName({ name: 'Annie', managed_name: 'Ann Archer' })).toBe('Annie')
  expect(findDisplayName({ name: '', managed_name: 'Ann Archer' })).toBe('Ann Archer')
  expect(findDisplayName({ name: null, managed_name: '' })).toBeUndefined()
  expect(findDisplayName({ name: null, managed_name: null, redacted: true })).toBe('Account redacted')
})

test('who has only a username is called by it, and by nothing beside it', () => {
  const people = [{ name: 'Ann Archer', username: 'ann' }, { username: 'ann' }, { username: 'ann', redacted: true }]
  expect(people.map((person) => [findDisplayName(person), findUsernameBeside(person)])).toEqual([
    ['Ann Archer', '@ann'],
    ['@ann', undefined],
    ['Account redacted', '@ann'],
  ])
})

test.each([
  [normalizeName, ' Émile MÜLLER ', 'emile muller'],
  [getLastName, 'Ann  Archer', 'Archer'],
  [getLastName, 'Ann ', 'Ann'],
  [getLastName, '', ''],
])('%o makes of %j the text %j', (derive, text, derived) => {
  expect(derive(text)).toBe(derived)
})
