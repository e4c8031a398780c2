// The date, start and finish of a shift, in the device's zone.
import { useRef } from 'react'
import { parseShiftTimes, type ShiftTimes } from '../../model/conversations/shiftTimes'
import { formatDate, formatHourMinute } from '../../model/dates'
import { TextField } from './TextField'

export function ShiftTimeFields({ initial, onChange }: { initial: ShiftTimes; onChange: (times: ShiftTimes) => void }) {
  const date = useRef<HTMLInputElement>(null)
  const start = useRef<HTMLInputElement>(null)
  const finish = useRef<HTMLInputElement>(null)
  // A field is empty for a moment while it is retyped, so a change is measured against the last complete shift.
  const lastComplete = useRef(initial)

  function readFields() {
    if (!date.current || !start.current || !finish.current) return
    const times = parseShiftTimes(lastComplete.current, date.current.value, start.current.value, finish.current.value)
    const finishTime = formatHourMinute(times.end)
    if (finishTime) lastComplete.current = times
    if (finishTime && finishTime !== finish.current.value) finish.current.value = finishTime
    onChange(times)
  }

  const time = { type: 'time', onChange: readFields }
  return (
    <>
      <TextField
        label="Date"
        idPrefix="shift-swap-date-"
        type="date"
        element={date}
        initialValue={formatDate(initial.start)}
        onChange={readFields}
      />
      <div className="field-line">
        <TextField
          {...time}
          label="Start"
          idPrefix="shift-swap-time-"
          element={start}
          initialValue={formatHourMinute(initial.start)}
        />
        <TextField
          {...time}
          label="Finish"
          idPrefix="shift-swap-end-time-"
          element={finish}
          initialValue={formatHourMinute(initial.end)}
        />
      </div>
    </>
  )
}
