import { expect, onTestFinished, test, vi } from 'vitest'
import { type EnteredShift, parseShiftTimes } from './shiftTimes'

const at = (day: number, hour: number) => new Date(2030, 0, day, hour)

test.each([
  ['a later start moves the finish', { startTime: '10:00' }, at(10, 10), at(10, 18)],
  ['a start past the finish moves it too', { startTime: '18:00' }, at(10, 18), at(11, 2)],
  ['a new finish moves nothing', { finishTime: '12:00' }, at(10, 9), at(10, 12)],
  ['an early finish is on the next day', { finishTime: '02:00' }, at(10, 9), at(11, 2)],
  ['a new date moves both', { date: '2030-01-12' }, at(12, 9), at(12, 17)],
  ['no date leaves no times', { date: '' }, null, null],
  ['no finish leaves the start', { finishTime: '' }, at(10, 9), null],
] as const)('from nine to five, %s', (_, change, start, end) => {
  const entered = { date: '2030-01-10', startTime: '09:00', finishTime: '17:00', ...change }
  const [changed] = Object.keys(change) as (keyof EnteredShift)[]
  expect(parseShiftTimes({ start: at(10, 9), end: at(10, 17) }, entered, changed ?? 'date')).toEqual({ start, end })
})

test('a night shift that is moved to when the clocks change keeps its times of day', () => {
  vi.stubEnv('TZ', 'Europe/Oslo')
  onTestFinished(() => void vi.unstubAllEnvs())
  const old = { start: new Date('2030-03-23T22:00'), end: new Date('2030-03-24T06:00') }
  const entered = { date: '2030-03-30', startTime: '22:00', finishTime: '06:00' }
  expect(parseShiftTimes(old, entered, 'date').end).toEqual(new Date('2030-03-31T04:00Z'))
})
