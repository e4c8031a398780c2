// The day on which something happened, named "today" or "yesterday" for as long as that is true. `model/dates.ts` has the
// words.
import { formatDate, formatDayLabel } from '../model/dates'
import { useClock } from './useClock'

export function DayLabel({ time, className }: { time: Date | null | undefined; className?: string }) {
  const label = formatDayLabel(time, useClock('minute'))
  return label ? (
    <time className={className} dateTime={formatDate(time)}>
      {label}
    </time>
  ) : null
}
