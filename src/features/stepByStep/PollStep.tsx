// The last step of a poll: its question, its deadline and its responses.
import { useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { formatDate, formatHourMinute, getNextFullHour, hourInMs, parseDateTime } from '../../model/dates'
import { Button, IconButton } from '../../ui/Button'
import { CheckBox } from '../../ui/fields/CheckBox'
import { TextField } from '../../ui/fields/TextField'
import { PictureUploader } from '../../widgets/media/PictureUploader'
import { LastStep, TitleField, TitlePicture } from './LastStep'

const proposeDeadline = () => new Date(getNextFullHour(new Date()).getTime() + 24 * hourInMs)

export function PollStep() {
  const orgId = useSubscription('selected-org-id')
  const { poll_time: deadline, ...poll } = useSubscription('conversations/edit-conversation-view').pollConversation
  return (
    <LastStep title="Create poll">
      <h2>Enter poll details</h2>
      <TitleField placeholder="Ask a question" />
      <TitlePicture />
      <CheckBox
        label={deadline ? 'Remove deadline?' : 'Set deadline?'}
        hint={deadline ? 'Poll will expire at the time listed below' : 'This poll has no set end time'}
        checked={deadline !== null}
        onChange={(checked) => dispatch('step-by-step/set-poll-deadline', checked ? proposeDeadline() : null)}
      />
      {deadline && <DeadlineFields deadline={deadline} />}
      <h2>Add poll responses</h2>
      {poll.option_ids.map((id, position) => (
        <div key={id} className="step-line">
          {orgId && <PictureUploader target={['step-option-picture', orgId, id]} needsFullApp />}
          <TextField
            label={`Response ${position + 1}`}
            hidesLabel
            placeholder="Response description"
            initialValue={poll.option_descriptions[id]}
            onChange={(text) => dispatch('step-by-step/describe-poll-option', id, text)}
          />
          <IconButton
            icon="cancel"
            label={`Remove response ${position + 1}`}
            onTap={() => dispatch('step-by-step/remove-poll-option', id)}
          />
        </div>
      ))}
      <Button icon="add" onTap={() => dispatch('step-by-step/add-poll-option')}>
        Add a poll response
      </Button>
    </LastStep>
  )
}

function DeadlineFields({ deadline }: { deadline: Date }) {
  const [date, time] = [useRef<HTMLInputElement>(null), useRef<HTMLInputElement>(null)]
  function readFields() {
    const entered = parseDateTime(date.current?.value ?? '', time.current?.value ?? '')
    if (entered) dispatch('step-by-step/set-poll-deadline', entered)
  }
  const error = deadline <= new Date() && 'The deadline is in the past.'
  return (
    <>
      <TextField
        label="Date"
        type="date"
        element={date}
        initialValue={formatDate(deadline)}
        error={error}
        onChange={readFields}
      />
      <TextField
        label="Time"
        type="time"
        element={time}
        initialValue={formatHourMinute(deadline)}
        onChange={readFields}
      />
    </>
  )
}
