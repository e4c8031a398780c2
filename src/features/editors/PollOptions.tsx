// The options of a poll in its editor.
import { useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import type { EditedPollOption } from '../../state/org/conversationEditor'
import { Button, IconButton } from '../../ui/Button'
import { TextField } from '../../ui/fields/TextField'
import { SettingsGroup } from '../../ui/SettingsRow'
import { Status } from '../../ui/Status'
import { Picture } from '../../widgets/media/Picture'
import { PictureUploader } from '../../widgets/media/PictureUploader'
import { ZoomablePicture } from '../../widgets/media/ZoomablePicture'
import { isLive } from './editedPoll'

const nameField = { hidesLabel: true, placeholder: 'Name your option…', maxLength: 35 }

interface Props {
  orgId: Uuid
  options: readonly EditedPollOption[]
  isPreview: boolean
}

export function PollOptions({ orgId, options, isPreview }: Props) {
  return (
    <SettingsGroup title="Poll Options">
      <ul>
        {options.map((option, position) =>
          isPreview ? (
            <li key={option.id} className="field-line">
              <ShownOption option={option} />
            </li>
          ) : (
            <EditedOption key={option.id} orgId={orgId} option={option} number={position + 1} />
          ),
        )}
      </ul>
      {!isPreview && <NewOption />}
      <Status className="alert alert-warning">
        {!options.every(isLive) && (
          <>
            ⚠️ Removing existing options will <b>discard</b> the votes received and cannot be undone.
          </>
        )}
      </Status>
    </SettingsGroup>
  )
}

function Votes({ count }: { count: number }) {
  return count > 0 ? <small>{count === 1 ? '1 vote' : `${count} votes`}</small> : null
}

function ShownOption({ option: { name, image, votes } }: { option: EditedPollOption }) {
  return (
    <>
      {image ? (
        <ZoomablePicture path={image.path} label={`Picture of ${name ?? 'this option'}`} />
      ) : (
        <Picture path={null} icon="equalizer" isGroup className="poll-pic" />
      )}
      <p>{toLabel(name)}</p>
      <Votes count={votes} />
    </>
  )
}

/** The button at the end stays the same element when it turns into "Restore", so it keeps the focus. */
function EditedOption({ orgId, option, number }: { orgId: Uuid; option: EditedPollOption; number: number }) {
  const { id, name, votes } = option
  const live = isLive(option)
  return (
    <li className={live ? 'field-line' : 'field-line removed'}>
      {live ? (
        <>
          <PictureUploader target={['poll-option', orgId, id]} />
          <TextField
            {...nameField}
            label={`Option ${number}`}
            idPrefix="poll-option-name-input-"
            initialValue={name}
            onChange={(text) => dispatch('poll-editor/set-poll-option-name', id, text)}
          />
          <Votes count={votes} />
        </>
      ) : (
        <ShownOption option={option} />
      )}
      <IconButton
        icon={live ? 'cancel' : 'settings_backup_restore'}
        label={`${live ? 'Remove' : 'Restore'} option ${number}`}
        onTap={() => dispatch(live ? 'poll-editor/remove-poll-option' : 'poll-editor/restore-poll-option', id)}
      />
    </li>
  )
}

function NewOption() {
  const field = useRef<HTMLInputElement>(null)
  const name = useSubscription('poll-editor/edited-poll')?.nextName

  // "Create" takes the text too. If that fails, the editor stays open and shows it among the options.
  useLayoutEffect(() => {
    if (!name && field.current) field.current.value = ''
  }, [name])

  function add() {
    if (!field.current) return
    dispatch('poll-editor/add-new-poll-option', field.current.value)
    field.current.value = ''
    field.current.focus()
  }

  return (
    <div className="field-line">
      <TextField
        {...nameField}
        label="New option"
        idPrefix="new-option-name-"
        element={field}
        initialValue={name}
        onChange={(text) => dispatch('poll-editor/set-next-option-name', text)}
        onReturn={add}
      />
      <Button disabled={!name?.trim()} onTap={add}>
        Add Option
      </Button>
    </div>
  )
}
