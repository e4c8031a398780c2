// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { aConversation, aGroup, annId, aShiftSwap, benId, chatId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { GroupChatEditorPage } from './GroupChatEditorPage'

test.each([
  ['without a name', null],
  ['under the name that it was asked for with', 'Cover needed at Harbour'],
])('the details of a shift swap that is stored %s say what has become of it, and can be saved', async (_, name) => {
  const story = startStory()
  const conversation = aConversation({ type: 'shiftswap', name, creator_id: annId })
  const swap = aShiftSwap({ state: 'complete' })
  const kind = {
    org_id: orgId,
    conversation_id: chatId,
    conversation_type: 'shiftswap',
    addressee_type: 'user',
  } as const
  story.send('rx-groups-in-org', orgId, [aGroup({ name: 'Harbour' })])
  story.send('rx-conversations-in-org', orgId, [{ conversation, shift_swap_conversation: swap }])
  story.send('conversations/push-show-details-view', orgId, chatId)
  story.take('find-conversation-addressees').answer([{ ...kind, addressee_id: benId, addressee_role: 'participant' }])
  expect((await drawView(<GroupChatEditorPage />)).textContent).toContain('Cover found at Harbour')

  story.send('conversation-editor/switch-to-edit-mode')
  expect((await drawView(<GroupChatEditorPage />)).textContent).toContain('Cover found at Harbour')
  story.send('conversation-editor/disable-replies!')
  story.send('group-chat-editor/save!')
  expect(story.take('update-group-conversation').params.changes.fields).toEqual({ disable_replies: true })
})
