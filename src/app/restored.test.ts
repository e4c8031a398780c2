// What a restored page shows of the records that were not saved, and of the requests that the kill cut off.
import { expect, test } from 'vitest'
import { nth, startInChat } from '../../test/support/chat'
import { aConversation, anId, anOrgUser, benId, chatId, orgId } from '../../test/support/records'
import { aSignedInState, restartStory, startStory } from '../../test/support/story'
import { type AppEvent, onEffect } from '../core/events'
import { getState } from '../core/store'
import { read } from '../core/subscriptions'
import type { ConversationType } from '../model/conversations/kinds'
import { prepareMessage } from '../state/org/composer'
import { updateOrgState } from '../state/org/orgState'

const getOrg = () => getState().orgStates[orgId]

function startInGroupChat() {
  const state = updateOrgState(aSignedInState(), orgId, ({ conversationsView }) => ({
    conversationsView: { ...conversationsView, selectedConversationId: chatId },
  }))
  const story = startStory(state)
  story.send('rx-conversations-in-org', orgId, [{ conversation: aConversation({ type: 'group' }) }])
  return story
}

/** The refresh after a restart, whose many calls nobody answers. Gives their operations and the records it wants. */
function restartAndRefresh() {
  const story = restartStory()
  const operations: string[] = []
  const wanted: string[] = []
  onEffect('api', ({ operation }) => operations.push(operation))
  onEffect('fetchStale', ({ orgId: _, ...records }) => {
    for (const [kind, ids] of Object.entries(records)) wanted.push(...ids.map((id) => `${kind} ${id}`))
  })
  story.send('subscribed-to-user-chan')
  story.send('refresh-org-user-data')
  return { operations, wanted }
}

test.each([true, false])('the refresh asks for the addressees only if the details page was open: %s', (wasOpen) => {
  const story = startInGroupChat()
  if (wasOpen) {
    story.send('conversations/push-conversation-details-view')
    story.take('get-conversation-participant')
    story.take('find-conversation-addressees').answer([])
  }
  expect(restartAndRefresh().operations.includes('find-conversation-addressees')).toBe(wasOpen)
})

test.each([true, false])('the refresh counts the voters of a poll only if its page was open: %s', (wasOpen) => {
  const story = startInGroupChat()
  if (wasOpen) {
    story.send('poll/push-results-view', orgId, chatId)
    story.take('find-conversation-participant-count').answer(12)
    story.take('get-conversations-in-org')
  }
  expect(restartAndRefresh().operations.includes('find-conversation-participant-count')).toBe(wasOpen)
})

test("an editor's people are saved, and its groups are fetched again", () => {
  const [cara, deck, harbour, galley, bridge] = [anId(1), anId(2), anId(3), anId(4), anId(5)]
  const story = startStory(aSignedInState([anOrgUser({ user_id: cara }), anOrgUser({ user_id: benId })]))
  story.send('group-chat-editor/start-new-conversation')
  story.send('conversation-editor/set-from-directory-selection', 'participant', [
    ['user', cara],
    ['group', galley],
    ['intersection', ['and', deck, harbour]],
  ])
  story.send('newsfeed/create-adhoc-post', { timelines: [{ type: 'group', id: bridge }] })

  const groups = [deck, harbour, galley, bridge].map((id) => `groups ${id}`)
  expect(restartAndRefresh().wanted).toEqual(expect.arrayContaining(groups))
  expect([cara, benId].map((id) => read('org-user', id) !== undefined)).toEqual([true, false])
})

const older = anId(7)

test.each<[string, ConversationType, AppEvent[]]>([
  ["a post's details", 'news-post', [['newsfeed/show-post-details', older]]],
  ["a chat's details", 'group', [['group-chat-editor/show-conversation-details', older]]],
  [
    'a chat under a poll',
    'group',
    [
      ['push-conversations-show-messages-view', orgId, older],
      ['poll/push-results-view', orgId, chatId],
    ],
  ],
])('%s: the conversation is fetched again, although no list has it', (_, type, opening) => {
  const story = startStory()
  onEffect('api', () => {})
  const conversation = aConversation({ id: older, type, timeline_ids: [anId(8)] })
  story.send('rx-conversations-in-org', orgId, [{ conversation }])
  for (const event of opening) story.send(...event)

  const { wanted } = restartAndRefresh()
  expect(wanted).toContain(`conversations ${older}`)
  expect(wanted.includes(`timelines ${anId(8)}`)).toBe(type === 'news-post')
})

test('a page whose request was cut off offers another try, and does not wait for ever', () => {
  const story = startInGroupChat()
  story.send('conversations/participant-org-users', orgId, chatId)
  story.take('conversation-participant-org-users')
  story.send('step-by-step/find-locations', '')
  story.take('find-groups-in-org')

  restartStory()
  expect(getOrg()?.showMessagesView.unreadTicks).toMatchObject({ participants: null, hasFailed: true })
  expect(getOrg()?.editConversationView).toMatchObject({ shiftSwapGroupQuery: null, hasLocationSearchFailed: true })
})

test('what is typed for the next option of a poll is still there', () => {
  startStory().send('poll-editor/start-new-poll')
  restartStory().send('poll-editor/set-next-option-name', 'Maybe')
  restartStory()
  expect(read('poll-editor/edited-poll')?.nextName).toBe('Maybe')
})

test('a mention in a draft still reaches its person', () => {
  const [cara, dan] = [
    anOrgUser({ user_id: anId(1), username: 'cara' }),
    anOrgUser({ user_id: anId(2), username: 'dan' }),
  ]
  const story = startStory(aSignedInState([cara, dan]))
  story.send('messages/assoc-edit-message', orgId, chatId, { body: 'Hi @cara' })
  story.send('newsfeed/create-adhoc-post', { text: 'Thanks @dan' })

  restartStory()
  const org = getOrg()
  const draft = org?.conversationEditMessages.get(chatId)
  expect(org && draft && prepareMessage(org, draft).body).toBe(`Hi @${cara.user_id}`)
  expect(read('org-user', dan.user_id)).toBeDefined()
})

const getClientId = () => getOrg()?.conversationEditMessages.get(chatId)?.client_id

test('a restored draft keeps its client id only until it is changed, as it may have been sent before a crash', () => {
  startStory().send('messages/assoc-edit-message', orgId, chatId, { body: 'First' })
  const savedId = getClientId()

  const story = restartStory()
  expect(getClientId()).toBe(savedId)
  story.send('messages/assoc-edit-message', orgId, chatId, { body: 'Second' })
  expect(getClientId()).not.toBe(savedId)
})

test.each([true, false])(
  'a restored draft stays in the composer unless it has been sent since the save: %s',
  (wasSent) => {
    startStory().send('messages/assoc-edit-message', orgId, chatId, { body: 'First' })
    const savedId = getClientId() ?? null
    startInChat([nth(1, { client_id: wasSent ? savedId : null })], restartStory())
    expect(getClientId()).toBe(wasSent ? undefined : savedId)
  },
)
