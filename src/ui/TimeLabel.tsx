// When something happened: the time, and the day too unless it is today.
import { formatTimeLabel } from '../model/dates'
import { useClock } from './useClock'

export function TimeLabel({ time, className }: { time: Date | undefined; className?: string }) {
  const now = useClock('minute')
  const label = time && formatTimeLabel(time, now)
  return label ? (
    <time className={className} dateTime={time.toISOString()}>
      {/* Where there is little room, the end of the label remains: the day with its month and year. */}
      {label.replace(/\d\d \w+( \d+)?$/, (day) => day.replaceAll(' ', '\u00a0'))}
    </time>
  ) : null
}
