// Changing the options and the deadline of a poll in the editor.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { Uuid } from '../../model/schema'
import type { EditedPoll, EditedPollOption } from '../../state/org/conversationEditor'
import { type OrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { definePictureTarget } from '../../state/uploadTargets'
import { isChangeable } from './conversationEditor'
import { proposeDeadline, withNewOption } from './editedPoll'

declare module '../../core/events' {
  interface Events {
    'poll-editor/set-next-option-name': [text: string]
    'poll-editor/add-new-poll-option': [name: string]
    'poll-editor/set-poll-option-name': [optionId: Uuid, text: string]
    'poll-editor/remove-poll-option': [optionId: Uuid]
    'poll-editor/restore-poll-option': [optionId: Uuid]
    'poll-editor/enable-poll-deadline!': []
    'poll-editor/set-poll-deadline': [time: Date]
    'poll-editor/remove-poll-deadline!': []
  }
}

declare module '../../state/uploadTargets' {
  interface PictureTargets {
    'poll-option': [optionId: Uuid]
  }
}

type Change = (poll: EditedPoll) => Partial<EditedPoll>

function withPoll({ conversationEditor, pollEditor }: OrgState, change: Change): Partial<OrgState> {
  if (!pollEditor || !isChangeable(conversationEditor)) return {}
  return { pollEditor: { ...pollEditor, poll: { ...pollEditor.poll, ...change(pollEditor.poll) } } }
}

export const updatePoll = (state: State, change: Change) => ({
  state: updateSelectedOrgState(state, (org) => withPoll(org, change)),
})

/** `change` gives the option as it is to be, or an empty list to drop it. */
function changeOption(optionId: Uuid, change: (option: EditedPollOption) => EditedPollOption | []): Change {
  return ({ options }) => ({ options: options.flatMap((option) => (option.id === optionId ? change(option) : option)) })
}

definePictureTarget('poll-option', {
  read: ({ pollEditor }, [, , optionId]) => pollEditor?.poll.options.find(({ id }) => id === optionId)?.image?.path,
  write: (org, [, , optionId], path) =>
    withPoll(
      org,
      changeOption(optionId, (option) => ({ ...option, image: path ? { path } : null })),
    ),
})

onEvent('poll-editor/set-next-option-name', ({ state }, nextName) => updatePoll(state, () => ({ nextName })))

onEvent('poll-editor/add-new-poll-option', ({ state, newId }, text) =>
  updatePoll(state, (poll) => withNewOption(poll, newId(), text)),
)

onEvent('poll-editor/set-poll-option-name', ({ state }, optionId, text) =>
  updatePoll(
    state,
    changeOption(optionId, (option) => ({ ...option, name: text.trim() || null })),
  ),
)

// An option with votes stays in view until the save, so that the user can think again before the votes are discarded.
onEvent('poll-editor/remove-poll-option', ({ state }, optionId) =>
  updatePoll(
    state,
    changeOption(optionId, (option) => (option.votes === 0 ? [] : { ...option, change: 'remove' })),
  ),
)

onEvent('poll-editor/restore-poll-option', ({ state }, optionId) =>
  updatePoll(
    state,
    changeOption(optionId, ({ change, ...option }) => option),
  ),
)

onEvent('poll-editor/enable-poll-deadline!', ({ state, now }) =>
  updatePoll(state, ({ deadline }) => ({
    deadline: { value: deadline?.value ?? proposeDeadline(now), change: 'add' },
  })),
)

onEvent('poll-editor/set-poll-deadline', ({ state }, value) =>
  updatePoll(state, ({ deadline }) => ({ deadline: { ...deadline, value } })),
)

onEvent('poll-editor/remove-poll-deadline!', ({ state }) =>
  updatePoll(state, ({ deadline }) => (deadline ? { deadline: { ...deadline, change: 'remove' } } : {})),
)
