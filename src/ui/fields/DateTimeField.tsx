// A labelled field for a day and a time of day, in the device's zone.
import { formatDate, formatHourMinute, parseDateTime } from '../../model/dates'
import type { FieldProps } from './Field'
import { TextField } from './TextField'

interface Props extends FieldProps {
  initialValue?: Date | null | undefined
  min?: Date | undefined
  disabled?: boolean
  /** Gets no time while the field is incomplete. */
  onChange: (time: Date | undefined) => void
}

function toInputText(time: Date | null | undefined): string | undefined {
  const date = formatDate(time)
  return date && `${date}T${formatHourMinute(time)}`
}

export function DateTimeField({ initialValue, min, onChange, ...props }: Props) {
  function readTime(text: string) {
    const [date = '', hourMinute = ''] = text.split('T')
    onChange(parseDateTime(date, hourMinute))
  }
  return (
    <TextField
      {...props}
      type="datetime-local"
      initialValue={toInputText(initialValue)}
      min={toInputText(min)}
      onChange={readTime}
    />
  )
}
