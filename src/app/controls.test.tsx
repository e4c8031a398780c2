// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import type { ComponentType } from 'react'
import { expect, test, vi } from 'vitest'
import { drawView } from '../../test/support/drawView'
import { aConversation, anOrgUser, chatId, orgId } from '../../test/support/records'
import { type Story, startStory } from '../../test/support/story'
import { type AppEvent, dispatch, onEffect } from '../core/events'
import { GroupChatEditorPage } from '../features/editors/GroupChatEditorPage'
import { PostEditorPage } from '../features/posts/PostEditorPage'
import { AlertsPage } from '../features/settings/AlertsPage'

const snoozeTwoHours: AppEvent[] = [
  ['mg-webui.views.manage-notifications/toggle-snooze'],
  ['mg-webui.views.manage-notifications/add-snooze-hours', 1],
]
const writePost: AppEvent[] = [['newsfeed/create-adhoc-post'], ['posts/change-post', { name: 'Lunch at two' }]]
const editChat: AppEvent[] = [
  ['rx-conversations-in-org', orgId, [{ conversation: aConversation({ type: 'group', name: 'Crew' }) }]],
  ['conversations/push-show-details-view', orgId, chatId],
  ['conversation-editor/switch-to-edit-mode'],
]

const takeSettings = ({ take }: Story) => take('upsert-org-user').params.orgUser
function takeQuietHours(story: Story) {
  story.take('get-org-users-in-org').answer([anOrgUser()])
  return takeSettings(story)
}
const takePost = ({ take }: Story) => take('create-newsfeed-post').params
function takeRetiring({ take }: Story) {
  take('find-conversation-addressees')
  return take('retire-group-conversation').params
}

// Whoever taps these relies on them, and would notice only much later that they do something else.
test.each<[string, ComponentType, AppEvent[], (story: Story) => object, object]>([
  ['Never', AlertsPage, [], takeQuietHours, { dnd_flag: true }],
  ['One hour less', AlertsPage, snoozeTwoHours, takeSettings, { snooze_until: new Date('2024-03-05T11:00Z') }],
  ['Comments, Share', PostEditorPage, writePost, takePost, { disableReplies: true }],
  ['Retire Conversation', GroupChatEditorPage, editChat, takeRetiring, { conversationId: chatId }],
])('a tap on "%s" sends what it says', async (labels, Page, before, takeRequest, sent) => {
  const story = startStory()
  vi.setSystemTime('2024-03-05T10:20Z')
  onEffect('nativeConfirm', ({ ok }) => dispatch(...ok))
  for (const event of before) story.send(...event)
  const page = await drawView(<Page />)
  // Browsers pass a tap on a label on to its box only in a page.
  document.body.append(page)
  for (const label of labels.split(', ')) {
    const controls = [...page.querySelectorAll<HTMLElement>('label, button')]
    controls.find(({ title, textContent }) => title === label || textContent?.includes(label))?.click()
    await act(() => story.wait(0))
  }
  expect(takeRequest(story)).toMatchObject(sent)
})
