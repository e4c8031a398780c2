import { expect, test } from 'vitest'
import { parse } from '../schema'
import { type DoNotDisturbSpec, DoNotDisturbSpecSchema, hasValidDndSettings, isDoNotDisturb } from './doNotDisturb'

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
