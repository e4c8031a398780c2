import { expect, test } from 'vitest'
import { parse } from '../schema'
import {
  type DoNotDisturbSpec,
  DoNotDisturbSpecSchema,
  hasValidDndSettings,
  isDoNotDisturb,
  isWithinNotificationWindow,
} from './doNotDisturb'

const now = new Date('2024-03-05T14:00:00Z')
const mondays: DoNotDisturbSpec = { days: new Set(['mon']), 'start-hour': 0, 'end-hour': 24 }
const enabled = { ...mondays, 'enabled?': true }

test.each([
  [{ dnd_flag: true }, true],
  [{ snooze_until: new Date('2024-03-05T14:01:00Z') }, true],
  [{ snooze_until: new Date('2024-03-05T14:00:00Z') }, false],
  [{ dnd_flag: null, snooze_until: null, dnd_spec: enabled }, false],
])('with %j, do-not-disturb is on: %s', (settings, isOn) => {
  expect(isDoNotDisturb(now, settings)).toBe(isOn)
})

test.each([
  ['the switch beside a window that is off', { dnd_flag: true, dnd_spec: mondays }, true],
  ['the switch beside a window that is on', { dnd_flag: true, dnd_spec: enabled }, false],
  ['a window alone', { dnd_flag: null, dnd_spec: enabled }, true],
  ['a window without days', { dnd_spec: { ...enabled, days: new Set([]) } }, false],
  ['neither', {}, true],
])('%s', (_, settings, isValid) => {
  expect(hasValidDndSettings(settings)).toBe(isValid)
})

test('a window lies within the hours and days of a week', () => {
  expect(parse(DoNotDisturbSpecSchema, { ...mondays, days: ['mon'] })).toEqual({ ok: true, value: mondays })
  for (const wrong of [{ 'end-hour': 25 }, { 'start-hour': -1 }, { days: ['monday'] }]) {
    expect(parse(DoNotDisturbSpecSchema, { ...mondays, ...wrong }).ok).toBe(false)
  }
})

test.each<[string, Partial<DoNotDisturbSpec>, boolean]>([
  ['2024-03-04T08:59:59', {}, false],
  ['2024-03-04T09:00', {}, true],
  ['2024-03-04T16:59:59', {}, true],
  ['2024-03-04T17:00', {}, false],
  ['2024-03-09T12:00', {}, false],
  ['2024-03-09T12:00', { 'enabled?': false }, true],
  ['2024-03-10T23:59', { 'end-hour': 24 }, true],
])('at %s, a window on Sundays and Mondays from 9 to 17 with %o lets notifications through: %s', (now, more, isIn) => {
  const window = { days: new Set(['sun', 'mon'] as const), 'start-hour': 9, 'end-hour': 17, 'enabled?': true }
  expect(isWithinNotificationWindow(new Date(now), { dnd_spec: { ...window, ...more } })).toBe(isIn)
})
