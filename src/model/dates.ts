// Dates and times as the screens show them and their inputs give them: in English, and in the device's zone.

type Time = Date | null | undefined

export const hourInMs = 3_600_000
export const dayInMs = 24 * hourInMs

// Not from Intl: its abbreviations differ between browsers ("Sep", "Sept").
const fullDayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
const dayNames = fullDayNames.map((name) => name.slice(0, 3))
const monthNames = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']

/** Records may hold invalid dates, which are shown like missing ones: not at all. */
function isTime(time: Time): time is Date {
  return time instanceof Date && !Number.isNaN(time.getTime())
}

/** Whether less than this has passed since then. Counts as no when the device's clock was set back in between. */
export function isWithin(milliseconds: number, since: Date, now: Date): boolean {
  const passed = now.getTime() - since.getTime()
  return passed >= 0 && passed < milliseconds
}

function pad(value: number, length = 2): string {
  return String(value).padStart(length, '0')
}

/** "2024-03-05", as a date input holds it. */
export function formatDate(time: Time): string | undefined {
  return isTime(time) ? `${pad(time.getFullYear(), 4)}-${pad(time.getMonth() + 1)}-${pad(time.getDate())}` : undefined
}

/** "14:07", as a time input holds it. */
export function formatHourMinute(time: Time): string | undefined {
  return isTime(time) ? `${pad(time.getHours())}:${pad(time.getMinutes())}` : undefined
}

/** "05 Mar" */
export function formatDayMonth(time: Time): string | undefined {
  return isTime(time) ? `${pad(time.getDate())} ${monthNames[time.getMonth()]}` : undefined
}

/** "05 Mar", with the year unless it is this one. */
export function formatDayOfAnyYear(time: Date, now: Date): string {
  return `${formatDayMonth(time)}${time.getFullYear() === now.getFullYear() ? '' : ` ${time.getFullYear()}`}`
}

/** "Tue 05 Mar 2024", in UTC: for days that the service holds as their midnight there. */
export function formatDayDateYear(time: Time): string | undefined {
  if (!isTime(time)) return undefined
  const day = `${dayNames[time.getUTCDay()]} ${pad(time.getUTCDate())}`
  return `${day} ${monthNames[time.getUTCMonth()]} ${time.getUTCFullYear()}`
}

/** "2024-03-05T14:07:09.120+00:00", in UTC: for the service's paging cursors. */
export function formatDateTime(time: Time): string | undefined {
  return isTime(time) ? time.toISOString().replace('Z', '+00:00') : undefined
}

/** By the calendar, so that a day of 23 or 25 hours counts as one. */
function countDays(from: Date, to: Date): number {
  const getMidnight = (time: Date) => Date.UTC(time.getFullYear(), time.getMonth(), time.getDate())
  return (getMidnight(to) - getMidnight(from)) / dayInMs
}

/** "Tue 05 Mar", with the year unless it is this one or the day is next to today. */
function formatWeekday(time: Date, now: Date): string {
  const isNear = Math.abs(countDays(now, time)) <= 1
  return `${dayNames[time.getDay()]} ${isNear ? formatDayMonth(time) : formatDayOfAnyYear(time, now)}`
}

/** "today - 05 Mar", likewise yesterday and tomorrow; any other day is "Tue 05 Mar", or "Tue 05 Mar 2024". */
export function formatDayLabel(time: Time, now: Date): string | undefined {
  if (!isTime(time)) return undefined
  const name = ['yesterday', 'today', 'tomorrow'][countDays(now, time) + 1]
  return name ? `${name} - ${formatDayMonth(time)}` : formatWeekday(time, now)
}

/** "14:07" today, else "14:07, Tue 05 Mar", or "14:07, Tue 05 Mar 2024". */
export function formatTimeLabel(time: Time, now: Date): string | undefined {
  if (!isTime(time)) return undefined
  const hourMinute = formatHourMinute(time)
  return countDays(time, now) === 0 ? hourMinute : `${hourMinute}, ${formatWeekday(time, now)}`
}

/** "5pm", or "5:30pm" between full hours. */
function formatHour(time: Date): string {
  const [hours, minutes] = [time.getHours(), time.getMinutes()]
  return `${hours % 12 || 12}${minutes > 0 ? `:${pad(minutes)}` : ''}${hours < 12 ? 'am' : 'pm'}`
}

/** "5pm today", else "5pm Tuesday 3 Jan 2023". */
export function formatHourAndDate(time: Date, now: Date): string {
  const date = `${fullDayNames[time.getDay()]} ${time.getDate()} ${monthNames[time.getMonth()]} ${time.getFullYear()}`
  return `${formatHour(time)} ${countDays(now, time) === 0 ? 'today' : date}`
}

/** "5pm" today, "5pm Tue" within the coming week, else "5pm 3/1". */
export function formatHourBriefly(time: Date, now: Date): string {
  const days = countDays(now, time)
  if (days === 0) return formatHour(time)
  return `${formatHour(time)} ${days > 0 && days <= 7 ? dayNames[time.getDay()] : `${time.getDate()}/${time.getMonth() + 1}`}`
}

/** Reads a date input and a time input. Gives nothing while either is empty or names no real day or time. */
export function parseDateTime(date: string, hourMinute: string): Date | undefined {
  const time = new Date(`${date}T${hourMinute}`)
  // Left alone, the platform reads 30 February as a day in March.
  return formatDate(time) === date ? time : undefined
}

/** The end of a period that starts on the given day: on the next day when it would not be after the start. */
export function parseTimeRangeEnd(date: string, startTime: string, endTime: string): Date | undefined {
  const start = parseDateTime(date, startTime)
  const end = parseDateTime(date, endTime)
  if (!start || !end) return undefined
  if (end > start) return end
  const nextDay = new Date(start.getFullYear(), start.getMonth(), start.getDate() + 1)
  return parseDateTime(formatDate(nextDay) ?? '', endTime)
}

/** A full hour in UTC. */
export function getNextFullHour(now: Date): Date {
  return new Date((Math.floor(now.getTime() / hourInMs) + 1) * hourInMs)
}

/** What a form proposes for something that is still to come: the next full hour, a day later. */
export function getFullHourTomorrow(now: Date): Date {
  return new Date(getNextFullHour(now).getTime() + dayInMs)
}

export function addYear(time: Date): Date {
  return new Date(new Date(time).setFullYear(time.getFullYear() + 1))
}
