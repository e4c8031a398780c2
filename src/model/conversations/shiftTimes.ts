// When a shift starts and ends, as it is entered in a form: a day and two times of day.
import { dayInMs, getFullHourTomorrow, hourInMs, parseDateTime, parseTimeRangeEnd } from '../dates'

/** A time is null while its fields are incomplete. */
export interface ShiftTimes {
  start: Date | null
  end: Date | null
}

/** Fills what is missing: tomorrow from the next full hour, for eight hours. */
export function withProposedTimes(times: ShiftTimes, now: Date): ShiftTimes {
  const start = times.start ?? getFullHourTomorrow(now)
  return { start, end: times.end ?? new Date(start.getTime() + 8 * hourInMs) }
}

export interface EnteredShift {
  date: string
  startTime: string
  finishTime: string
}

/** A finish that is not after the start is on the next day. When the start moves, the length stays. */
export function parseShiftTimes(old: ShiftTimes, entered: EnteredShift, changed: keyof EnteredShift): ShiftTimes {
  const { date, startTime, finishTime } = entered
  const start = parseDateTime(date, startTime) ?? null
  const end = parseTimeRangeEnd(date, startTime, finishTime) ?? null
  if (!start || !end || !old.start || !old.end || changed === 'finishTime') return { start, end }
  const length = old.end.getTime() - old.start.getTime()
  // From ten to six is an hour shorter or longer in the night when the clocks change.
  return changed === 'date' && length < dayInMs ? { start, end } : { start, end: new Date(start.getTime() + length) }
}
