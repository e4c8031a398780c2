// The three ways to silence notifications: a switch, a snooze, and a weekly window outside of which none arrive.
import * as v from 'valibot'
import { boolean, type Infer, integer, keywordOf, record, setOf } from '../schema'

export const weekdays = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const
export type Weekday = (typeof weekdays)[number]

/** Monday is 1, Sunday 7. */
function getWeekdayNumber(day: Weekday): number {
  return weekdays.indexOf(day) + 1
}

const hour = v.pipe(integer, v.minValue(0), v.maxValue(24))

export const DoNotDisturbSpecSchema = record({
  days: setOf(keywordOf(weekdays)),
  'start-hour': hour,
  'end-hour': hour,
  'enabled?': v.optional(boolean),
})
export type DoNotDisturbSpec = Infer<typeof DoNotDisturbSpecSchema>

export const defaultSchedule: DoNotDisturbSpec = {
  'enabled?': true,
  'start-hour': 9,
  'end-hour': 17,
  days: new Set(['mon', 'tue', 'wed', 'thu', 'fri']),
}

// Written out, because the org user's schema imports this file: picking from its type would be circular.
type DndSettings = {
  dnd_flag?: boolean | null | undefined
  snooze_until?: Date | null | undefined
  dnd_spec?: DoNotDisturbSpec | null | undefined
}

/** True while the do-not-disturb switch is on or a snooze lasts. The weekly quiet hours are not looked at. */
export function isDoNotDisturb(now: Date, { dnd_flag, snooze_until }: DndSettings): boolean {
  return dnd_flag === true || (snooze_until ?? now) > now
}

/** By the device's clock and to the minute: the window's start belongs to it, its end does not. */
export function isWithinNotificationWindow(now: Date, { dnd_spec: window }: DndSettings): boolean {
  if (!window?.['enabled?']) return true
  if (![...window.days].some((day) => getWeekdayNumber(day) % 7 === now.getDay())) return false
  const minute = now.getHours() * 60 + now.getMinutes()
  const [start, end] = [window['start-hour'] * 60, window['end-hour'] * 60]
  return minute === start || (start < minute && minute < end)
}

/** The switch and an enabled window exclude each other, and an enabled window needs a day. */
export function hasValidDndSettings({ dnd_flag, dnd_spec }: DndSettings): boolean {
  return !dnd_spec?.['enabled?'] || (!dnd_flag && dnd_spec.days.size > 0)
}
