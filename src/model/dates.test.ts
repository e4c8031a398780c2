import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  formatDate,
  formatDateTime,
  formatDayDateYear,
  formatDayLabel,
  formatDayMonth,
  formatHourAndDate,
  formatHourBriefly,
  formatHourMinute,
  formatTimeLabel,
  getNextFullHour,
  parseDateTime,
  parseTimeRangeEnd,
} from './dates'

// Behind UTC, and its clocks jump from 02:00 to 03:00 on 10 March 2024.
beforeAll(() => vi.stubEnv('TZ', 'America/New_York'))
afterAll(() => vi.unstubAllEnvs())

test.each([
  [formatDate, '2024-09-02'],
  [formatHourMinute, '21:07'],
  [formatDayMonth, '02 Sep'],
  [formatDayDateYear, 'Tue 03 Sep 2024'],
  [formatDateTime, '2024-09-03T01:07:09.120+00:00'],
])('%o gives %j, and nothing for a missing or invalid time', (format, text) => {
  const times = [new Date('2024-09-03T01:07:09.120Z'), null, new Date('soon')]
  expect(times.map(format)).toEqual([text, undefined, undefined])
})

test.each([
  ['2024-03-11T00:00', '2024-03-11T23:59', 'today - 11 Mar', '00:00'],
  ['2024-03-10T23:59', '2024-03-11T00:01', 'yesterday - 10 Mar', '23:59, Sun 10 Mar'],
  ['2024-03-09T23:59', '2024-03-11T00:01', 'Sat 09 Mar', '23:59, Sat 09 Mar'],
  ['2023-12-31T09:00', '2024-01-01T09:00', 'yesterday - 31 Dec', '09:00, Sun 31 Dec'],
  ['2023-12-30T09:00', '2024-01-01T09:00', 'Sat 30 Dec 2023', '09:00, Sat 30 Dec 2023'],
  ['2025-01-01T09:00', '2024-12-31T09:00', 'tomorrow - 01 Jan', '09:00, Wed 01 Jan'],
])('%s, seen at %s, is %j and %j', (time, now, dayLabel, timeLabel) => {
  expect(formatDayLabel(new Date(time), new Date(now))).toBe(dayLabel)
  expect(formatTimeLabel(new Date(time), new Date(now))).toBe(timeLabel)
})

test.each([
  ['2023-01-02T12:00', '12pm today', '12pm'],
  ['2023-01-02T17:30', '5:30pm today', '5:30pm'],
  ['2023-01-03T00:00', '12am Tuesday 3 Jan 2023', '12am Tue'],
  ['2023-01-13T17:00', '5pm Friday 13 Jan 2023', '5pm 13/1'],
  ['2023-01-01T09:00', '9am Sunday 1 Jan 2023', '9am 1/1'],
])('on 2 January a snooze until %s reads "%s" and "%s"', (end, long, short) => {
  const times = [new Date(end), new Date('2023-01-02T10:00')] as const
  expect([formatHourAndDate(...times), formatHourBriefly(...times)]).toEqual([long, short])
})

test.each([
  ['2024-03-05', '09:30', new Date('2024-03-05T14:30Z')],
  ['2024-03-05', '', undefined],
  ['', '09:30', undefined],
  ['2024-02-30', '09:30', undefined],
  ['2024-03-05', '25:00', undefined],
])('the inputs %j and %j are read as local time, if they name one', (date, time, instant) => {
  expect(parseDateTime(date, time)).toEqual(instant)
})

test.each([
  ['2024-03-05', '09:00', '17:00', '2024-03-05T17:00'],
  ['2024-03-05', '08:00', '08:00', '2024-03-06T08:00'],
  ['2024-03-09', '22:00', '06:00', '2024-03-10T06:00'],
  ['2024-03-10', '22:00', '02:30', '2024-03-11T02:30'],
  ['2024-03-05', '22:00', '', undefined],
])('a period on %s from %s to %j ends at %s', (date, start, end, local) => {
  expect(parseTimeRangeEnd(date, start, end)).toEqual(local && new Date(local))
})

test('the next full hour is always ahead', () => {
  expect(getNextFullHour(new Date('2024-03-05T14:59:59Z'))).toEqual(new Date('2024-03-05T15:00Z'))
  expect(getNextFullHour(new Date('2024-03-05T15:00:00Z'))).toEqual(new Date('2024-03-05T16:00Z'))
})
