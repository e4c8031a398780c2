// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { anAuthToken, annId } from '../../test/support/records'
import { readAuthStore, writeAuthStore } from './authStore'

const key = '["k","auth-store"]'
const empty = { id: null, 'auth-user': null }

beforeEach(() => localStorage.clear())

test('a sign-in is kept in the tagged form, and read back unchanged', () => {
  const store = { id: 'ann@example.org', 'auth-user': anAuthToken({ token: annId }) }
  writeAuthStore(store)
  expect(localStorage.getItem(key)).toBe(
    `["m",["k","id"],"ann@example.org",["k","auth-user"],["m",["k","id"],["uuid","${annId}"],["k","token"],"${annId}",["k","updated_at"],["inst","2024-03-05T14:07:09.120-00:00"]]]`,
  )
  expect(readAuthStore()).toEqual(store)
})

test('a sign-in with an invalid time is left out, and the id stays', () => {
  writeAuthStore({ id: 'ann', 'auth-user': anAuthToken({ updated_at: new Date('no time') }) })
  expect(readAuthStore()).toEqual({ id: 'ann', 'auth-user': null })
})

test.each(['["m",["k","id"', '["what",1]', '["m",["k","id"],7,["k","auth-user"],null]'])(
  '%s reads as empty',
  (text) => {
    localStorage.setItem(key, text)
    expect(readAuthStore()).toEqual(empty)
  },
)

test('when local storage refuses, the store lasts as long as the page', () => {
  vi.stubGlobal('localStorage', undefined)
  writeAuthStore({ ...empty, id: 'ann' })
  expect(readAuthStore().id).toBe('ann')
  vi.unstubAllGlobals()
  writeAuthStore(empty)
})
