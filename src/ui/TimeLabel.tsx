// When something happened: the time, and the day too unless it is today.
import { formatTimeLabel } from '../model/dates'

export function TimeLabel({ time, className }: { time: Date | undefined; className?: string }) {
  const label = time && formatTimeLabel(time, new Date())
  return label ? (
    <time className={className} dateTime={time.toISOString()}>
      {label}
    </time>
  ) : null
}
