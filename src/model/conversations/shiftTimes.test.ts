import { expect, test } from 'vitest'
import { parseShiftTimes } from './shiftTimes'

const at = (day: number, hour: number) => new Date(2030, 0, day, hour)

test.each([
  ['a later start moves the finish', ['2030-01-10', '10:00', '17:00'], at(10, 10), at(10, 18)],
  ['a new finish moves nothing', ['2030-01-10', '09:00', '12:00'], at(10, 9), at(10, 12)],
  ['an early finish is on the next day', ['2030-01-10', '09:00', '02:00'], at(10, 9), at(11, 2)],
  ['a start past the finish makes a night shift', ['2030-01-10', '18:00', '17:00'], at(10, 18), at(11, 17)],
  ['a new date moves both', ['2030-01-12', '09:00', '17:00'], at(12, 9), at(12, 17)],
  ['no date leaves no times', ['', '09:00', '17:00'], null, null],
  ['no finish leaves the start', ['2030-01-10', '09:00', ''], at(10, 9), null],
] as const)('from nine to five, %s', (_, [date, startTime, finishTime], start, end) => {
  expect(parseShiftTimes({ start: at(10, 9), end: at(10, 17) }, date, startTime, finishTime)).toEqual({ start, end })
})
