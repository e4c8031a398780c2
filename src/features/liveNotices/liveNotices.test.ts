import { expect, test } from 'vitest'
import { aMessageFrame, nth, openChat, startInChat } from '../../../test/support/chat'
import {
  aConversation,
  anId,
  anOrg,
  anOrgUser,
  aParticipant,
  benId,
  chatId,
  groupId,
  orgId,
} from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { type AppEvent, onEffect } from '../../core/events'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import { withBranch } from '../../core/values'
import { isOpen } from '../../state/openConversation'
import { initialOrgState } from '../../state/org/orgState'

function findShown() {
  const line = read('notices/newest-line')
  return line && `${line.author}: ${line.text}`
}

const [, body] = aMessageFrame(nth(1)) as [string, object]
const time = new Date(0)
const groupAction = {
  ...body,
  org_id: orgId,
  org_name: 'Harbour Hotels',
  group_id: groupId,
  group_name: 'Kitchen',
  action: 'create',
  action_user_id: benId,
  action_user_name: 'Ben Baker',
  action_time: time,
  action_time_uuid: time,
}

test.each<[string, unknown, string | undefined]>([
  ['a message', aMessageFrame(nth(1)), 'Ben Baker: 1'],
  ['a picture', aMessageFrame(nth(1, { body: null, message_pic_url: '/a.jpg' })), 'Ben Baker: sent a picture'],
  ['a step of a shift swap', ['shift-swap-action', body], 'Ben Baker: updated a shift swap'],
  ['a new group', ['group-action', groupAction], 'Ben Baker: created Kitchen'],
  ['a new group in an org that could not be read', ['group-action', { ...groupAction, org_id: anId(9) }], undefined],
  ['a muted message', aMessageFrame(nth(1), { muted: true }), undefined],
  ['an own message', aMessageFrame(nth(1), { 'author-org-user': anOrgUser() }), undefined],
  ['an edit', aMessageFrame(nth(1, { edited: true })), undefined],
  ['a deletion', aMessageFrame(nth(1, { deleted: true })), undefined],
])('the notice of %s', (_, frame, shown) => {
  startStory().send('rx-stream-frame', frame)
  expect([findShown(), read('warnings')]).toEqual([shown, null])
})

test('the newest notice shows for five seconds of its own', () => {
  const story = startStory()
  story.send('rx-stream-frame', aMessageFrame(nth(1)))
  story.wait(3000)
  story.send('rx-stream-frame', aMessageFrame(nth(2)))
  story.wait(4999)
  expect(findShown()).toBe('Ben Baker: 2')
  story.wait(1)
  expect(findShown()).toBeUndefined()
})

test('opening a conversation hides its notice, and what arrives there raises none for later', () => {
  const story = startStory()
  story.send('rx-stream-frame', aMessageFrame(nth(1)))
  openChat(story).answer([nth(1)])
  expect(findShown()).toBeUndefined()
  story.send('rx-stream-frame', aMessageFrame(nth(2)))
  story.send('pop-view')
  expect(findShown()).toBeUndefined()
})

const getViews = () => getState().viewStack.map(({ view }) => view)

test('the notice of a new poll opens the poll, and Back leads to the chat that was open; a message about it opens itself', () => {
  const story = startInChat([nth(1)])
  const pollId = anId(5)
  const bundle = { conversation: aConversation({ id: pollId, type: 'poll' }), conversation_participant: aParticipant() }
  const related = { 'conversation-and-related': bundle }
  onEffect('api', () => {})
  function openNoticeOf(frame: unknown) {
    story.send('rx-stream-frame', frame)
    story.send('notices/open-conversation', orgId, pollId, read('notices/newest-line')?.opensPoll)
    return [getViews().at(-1), read('conversations/selected-conversation-id')]
  }
  expect(openNoticeOf(['conversation-created', { ...body, ...related }])).toEqual(['poll/results-view', pollId])
  const vote = ['vote', { ...body, ...related }]
  story.send('rx-stream-frame', vote)
  expect(findShown(), 'news of what the page shows').toBeUndefined()
  story.send('pop-view')
  story.send('rx-stream-frame', vote)
  story.send('poll/push-results-view', orgId, pollId)
  expect(findShown(), 'news of what has been opened').toBeUndefined()
  story.send('pop-view')
  expect(isOpen(getState(), chatId)).toBe(true)
  // Whoever types there is still to be seen.
  expect([...getState().user.conversationActivitySubscriptions]).toMatchObject([{ conversation_id: chatId }])
  expect(openNoticeOf(aMessageFrame(nth(2), related))).toEqual(['conversation-show-messages-view', pollId])
})

const otherOrgId = anId(900)

function startInTwoOrgs(views: string[], profileThere = anOrgUser()) {
  const state = aSignedInState()
  const story = startStory({
    ...withBranch(state, 'user', { orgUsers: { ...state.user.orgUsers, [otherOrgId]: profileThere } }),
    orgs: { ...state.orgs, [otherOrgId]: anOrg({ id: otherOrgId }) },
    orgStates: { ...state.orgStates, [otherOrgId]: initialOrgState },
    viewStack: views.map((view) => ({ view })),
  })
  onEffect('api', () => {})
  return story
}

const writePost: AppEvent[] = [['newsfeed/create-adhoc-post'], ['posts/change-post', { name: 'Drill at two' }]]

test.each<[string, string, string, AppEvent[]]>([
  ['an editor', otherOrgId, 'conversations-view', writePost],
  ['a covered editor', otherOrgId, 'conversations-view', [...writePost, ['push-view', 'orgs-view']]],
  ['a tolkapp’s input', orgId, 'tolkapps/apps-view', [['push-view', 'tolkapps/desktop-app-view']]],
])('a tap on a notice asks before it loses %s', (_, org, root, events) => {
  const { send } = startInTwoOrgs([root])
  for (const event of events) send(...event)
  const views = getViews()
  const answers: AppEvent[] = []
  onEffect('nativeConfirm', ({ ok }) => void answers.push(ok))
  send('notices/open-conversation', org, chatId)
  expect([getState().selectedOrgId, getViews()]).toEqual([orgId, views])

  for (const ok of answers) send(...ok)
  expect([getState().selectedOrgId, getViews().at(-1)]).toEqual([org, 'conversation-show-messages-view'])
})

test('no notice leads past terms that are not accepted', () => {
  const { send } = startInTwoOrgs(['conversations-view'], anOrgUser({ org_id: otherOrgId, tandcs_accepted: null }))
  send('notices/open-conversation', otherOrgId, chatId)
  expect(getViews()).toEqual(['conversations-view', 'terms-and-conditions/modal-view'])
  send('rx-stream-frame', aMessageFrame(nth(1)))
  expect(findShown()).toBeUndefined()
})
