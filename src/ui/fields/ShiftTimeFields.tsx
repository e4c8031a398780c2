// The date, start and finish of a shift, in the device's zone.
import { Fragment, useRef } from 'react'
import { type EnteredShift, parseShiftTimes, type ShiftTimes } from '../../model/conversations/shiftTimes'
import { formatDate, formatHourMinute } from '../../model/dates'
import { useTimeZone } from '../useClock'
import { TextField } from './TextField'

/**
 * The inputs keep their own text, and a change in one reads all three together. A new time zone
 * gives the Fragment a new key, so the inputs start again from `initial`, while the refs live
 * outside it and keep their shift.
 */
export function ShiftTimeFields({ initial, onChange }: { initial: ShiftTimes; onChange: (times: ShiftTimes) => void }) {
  const date = useRef<HTMLInputElement>(null)
  const start = useRef<HTMLInputElement>(null)
  const finish = useRef<HTMLInputElement>(null)
  const lastComplete = useRef(initial)
  // While "14" is typed, browsers report "1" first. So the finish follows the start by the length that the shift had
  // before the field was entered.
  const onEntering = useRef(initial)

  const trackChanges = (changed: keyof EnteredShift) => ({
    onFocus: () => {
      // The base stays fixed for the whole stay in a field. With 09:00 to 17:00 on entering, a
      // start of 01:00 and then of 14:00 are both measured against those eight hours, so the
      // finish ends at 22:00.
      onEntering.current = lastComplete.current
    },
    onChange: () => {
      if (!date.current || !start.current || !finish.current) return
      const [startTime, finishTime] = [start.current.value, finish.current.value]
      const times = parseShiftTimes(onEntering.current, { date: date.current.value, startTime, finishTime }, changed)
      const newFinish = formatHourMinute(times.end)
      // Times without an end that can be formatted do not become a base. `onChange` below still
      // gets them, so its receiver has to cope with an incomplete shift.
      if (newFinish) lastComplete.current = times
      // Setting the value from code fires no input event, so this handler does not set itself off
      // again.
      if (newFinish && newFinish !== finishTime) finish.current.value = newFinish
      onChange(times)
    },
  })

  return (
    <Fragment key={useTimeZone()}>
      <TextField
        label="Date"
        idPrefix="shift-swap-date-"
        type="date"
        element={date}
        initialValue={formatDate(initial.start)}
        {...trackChanges('date')}
      />
      <div className="field-line times">
        <TextField
          {...trackChanges('startTime')}
          label="Start"
          type="time"
          idPrefix="shift-swap-time-"
          element={start}
          initialValue={formatHourMinute(initial.start)}
        />
        <TextField
          {...trackChanges('finishTime')}
          label="Finish"
          type="time"
          idPrefix="shift-swap-end-time-"
          element={finish}
          initialValue={formatHourMinute(initial.end)}
        />
      </div>
    </Fragment>
  )
}
