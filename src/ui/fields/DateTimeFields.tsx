// A moment in the device's zone, entered as a day and a time of day side by side.
import { useRef } from 'react'
import { formatDate, formatHourMinute, parseDateTime } from '../../model/dates'
import { useTimeZone } from '../useClock'
import { TextField } from './TextField'

interface Props {
  /** What the fields begin with, and show anew in another time zone. */
  initial: Date
  idPrefix: string
  disabled?: boolean
  /** Gets nothing while a field is incomplete. */
  onChange: (time: Date | undefined) => void
}

export function DateTimeFields({ initial, idPrefix, disabled = false, onChange }: Props) {
  const [date, time] = [useRef<HTMLInputElement>(null), useRef<HTMLInputElement>(null)]
  const shared = {
    disabled,
    onChange: () => onChange(parseDateTime(date.current?.value ?? '', time.current?.value ?? '')),
  }
  return (
    <div key={useTimeZone()} className="field-line times">
      <TextField
        {...shared}
        label="Date"
        idPrefix={`${idPrefix}date-input-`}
        type="date"
        element={date}
        initialValue={formatDate(initial)}
      />
      <TextField
        {...shared}
        label="Time"
        idPrefix={`${idPrefix}time-input-`}
        type="time"
        element={time}
        initialValue={formatHourMinute(initial)}
      />
    </div>
  )
}
