// The deadline of a poll in its editor: whether there is one, and its day and time in the device's zone.
import { useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { formatDate, formatHourMinute, parseDateTime } from '../../model/dates'
import { TextField } from '../../ui/fields/TextField'
import { ParameterRow } from './ParameterRow'

export function PollDeadline({ deadline, isPreview }: { deadline: Date | undefined; isPreview: boolean }) {
  return (
    <>
      <ParameterRow
        icon="event"
        label="Deadline"
        hint={deadline ? 'Responses must be made before this date' : 'Responses can be made at any time'}
        isOn={deadline !== undefined}
        isPreview={isPreview}
        onChange={(on) => dispatch(on ? 'poll-editor/enable-poll-deadline!' : 'poll-editor/remove-poll-deadline!')}
      />
      {deadline && <Fields key={String(isPreview)} deadline={deadline} isPreview={isPreview} />}
    </>
  )
}

function Fields({ deadline, isPreview }: { deadline: Date; isPreview: boolean }) {
  const [previous] = useState(deadline)
  const [isIncomplete, setIncomplete] = useState(false)
  const [date, time] = [useRef<HTMLInputElement>(null), useRef<HTMLInputElement>(null)]
  const [previousDate, previousTime] = [formatDate(previous), formatHourMinute(previous)]

  function readFields() {
    const entered = parseDateTime(date.current?.value ?? '', time.current?.value ?? '')
    setIncomplete(!entered)
    dispatch('poll-editor/set-poll-deadline', entered ?? previous)
  }

  const shared = { disabled: isPreview, onChange: readFields }
  return (
    <>
      <div className="editor-line">
        <TextField {...shared} label="Date" type="date" element={date} initialValue={previousDate} />
        <TextField {...shared} label="Time" type="time" element={time} initialValue={previousTime} />
      </div>
      {isIncomplete && (
        <p className="alert alert-warning" role="status">
          ⛔️ Will use the previous deadline of {previousDate} {previousTime} unless provided.
        </p>
      )}
      {deadline < new Date() && (
        <p className="alert alert-warning" role="status">
          ⚠️ The deadline for this poll is in the past.
          <br />
          No new votes will be accepted.
        </p>
      )}
    </>
  )
}
