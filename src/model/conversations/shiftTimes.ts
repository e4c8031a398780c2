// When a shift starts and ends, as it is entered in a form: a day and two times of day.
import { getFullHourTomorrow, hourInMs, parseDateTime, parseTimeRangeEnd } from '../dates'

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

/** A finish that is not after the start is on the next day. When only the start moves, the shift keeps its length. */
export function parseShiftTimes(old: ShiftTimes, date: string, startTime: string, finishTime: string): ShiftTimes {
  const start = parseDateTime(date, startTime) ?? null
  const end = parseTimeRangeEnd(date, startTime, finishTime) ?? null
  if (!start || !end || !old.start || end.getTime() !== old.end?.getTime()) return { start, end }
  return { start, end: new Date(end.getTime() + start.getTime() - old.start.getTime()) }
}
