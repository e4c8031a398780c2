// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { expect, test } from 'vitest'
import { drawView } from '../../test/support/drawView'
import { benId } from '../../test/support/records'
import { startStory } from '../../test/support/story'
import type { AppEvent } from '../core/events'
import { PollEditorPage } from '../features/editors/PollEditorPage'
import { PollStep } from '../features/stepByStep/PollStep'

const deadline = () => new Date(Date.now() + 1_800_000)
const pollEditor = (): AppEvent[] => [
  ['poll-editor/start-new-poll'],
  ['conversation-editor/set-title', 'Lunch?'],
  ['conversation-editor/set-from-directory-selection', 'participant', [['user', benId]]],
  ['poll-editor/enable-poll-deadline!'],
  ['poll-editor/set-poll-deadline', deadline()],
]
const steps = (): AppEvent[] => [
  ['assoc-edit-conversation', { type: 'poll', name: 'Lunch?' }],
  ['step-by-step/set-poll-deadline', deadline()],
]

test.each([
  { Page: PollEditorPage, write: pollEditor, create: 'poll-editor/save!' as const },
  { Page: PollStep, write: steps, create: 'upsert-edit-conversation' as const },
])('$create makes no poll whose deadline has passed meanwhile, and the page says why', async (editor) => {
  const story = startStory()
  for (const event of editor.write()) story.send(...event)
  const page = await drawView(<editor.Page />)
  expect(page.textContent).not.toContain('in the past')
  await act(() => story.wait(1_800_000))
  expect(page.textContent).toContain('in the past')
  // A request would stay without an answer, and fail the story.
  story.send(editor.create)
})
