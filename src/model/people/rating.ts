// When a person is asked to rate the app.
import type { Org } from './org'
import type { OrgUser } from './orgUser'

const monthsBeforeFirstRating = 1
const monthsBetweenRatings = 6

/** Midnight UTC of the same day some months earlier, or of that month's last day when the month is too short. */
function getDayMonthsBefore(now: Date, months: number): Date {
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth() - months]
  return new Date(Math.min(Date.UTC(year, month, now.getUTCDate()), Date.UTC(year, month + 1, 0)))
}

export function isRatingDue(org: Org, { active, first_seen, last_nps }: OrgUser, now: Date): boolean {
  if (!org.feature?.has('nps')) return false
  if (last_nps) return last_nps < getDayMonthsBefore(now, monthsBetweenRatings)
  return !!active && !!first_seen && first_seen < getDayMonthsBefore(now, monthsBeforeFirstRating)
}
