import { expect, test } from 'vitest'
import { findTimeZone, getStoredName } from './timeZones'
import { timeZones } from './timeZoneTable'

test.each([
  ['Europe/London', '(UTC) Dublin, Edinburgh, Lisbon, London'],
  ['Asia/Calcutta', '(UTC+05:30) Chennai, Kolkata, Mumbai, New Delhi'],
  ['America/Dawson', '(UTC-08:00) Pacific Time (US & Canada)'],
  ['UTC', '(UTC) Coordinated Universal Time'],
  ['Asia/Nicosia', '(UTC+02:00) Athens, Bucharest'],
  ['Europe/Helsinki', '(UTC+02:00) Helsinki, Kyiv, Riga, Sofia, Tallinn, Vilnius'],
  ['Mars/Olympus', undefined],
  [null, undefined],
])('%s is shown as %s', (name, text) => expect(findTimeZone(name)?.text).toBe(text))

test('every row stores a real zone, and is found again by it unless an earlier row stores the same', () => {
  for (const row of timeZones)
    expect(() => new Intl.DateTimeFormat('en', { timeZone: getStoredName(row) })).not.toThrow()
  const shadowed = timeZones.filter((row) => findTimeZone(getStoredName(row)) !== row)
  expect(shadowed.map(({ text }) => text)).toEqual(['(UTC+02:00) E. Europe'])
})

test('Pacific Time stores a zone that changes its clocks', () => {
  const timeZone = getStoredName(findTimeZone('PST8PDT') ?? { text: '', utc: [] })
  const hour = new Intl.DateTimeFormat('en-GB', { timeZone, hour: 'numeric' })
  expect(['2024-01-15T20:00Z', '2024-07-15T20:00Z'].map((time) => hour.format(new Date(time)))).toEqual(['12', '13'])
})
