import { describe, expect, onTestFinished, test } from 'vitest'
import { aMessageFrame, chat, nth, startInChat } from '../../../test/support/chat'
import {
  aConversation,
  anId,
  annId,
  anOrgUser,
  aParticipant,
  benId,
  chatId,
  orgId,
} from '../../../test/support/records'
import { aSignedInState, type Story, startStory } from '../../../test/support/story'
import { getState, stateCell } from '../../core/store'
import { read } from '../../core/subscriptions'
import { withBranch } from '../../core/values'
import { toStandardEmoji } from '../../device/emoji'
import { findTarget } from './storedMessages'
import { findShownTranslation } from './translating.events'

const target = { orgId, conversationId: chatId, messageId: anId(1) }
const setPlatform = (fields: { id?: string; language?: string }) => {
  stateCell.value = withBranch(getState(), 'platform', fields)
}

/** The first word of each choice. */
const getMenuTexts = () =>
  read('context-menu/available-data')
    ?.items.map(({ label }) => (typeof label === 'string' ? label : label.text).split(' ')[0])
    .join(' ')

function openComments(story: Story, messages = [nth(1)]) {
  story.send('push-conversations-show-messages-view', ...chat, { asComments: true })
  story.take('get-conversations-in-org').answer([])
  story.take('get-messages-in-conversation').answer(messages)
  return story
}

test.each([
  ['chat', benId, 'messages/edit-message-menu', 'reactions Reply Translate Who Report Cancel'],
  ['chat', benId, 'messages/media-menu', 'reactions Reply Report Cancel'],
  ['chat', annId, 'messages/media-menu', 'Quote Who Edit Delete Cancel'],
  ['post', benId, 'messages/edit-message-menu', 'reactions Reply Translate Report Cancel'],
  ['post', annId, 'messages/edit-message-menu', 'Edit Delete Cancel'],
] as const)('in a %s, a message by %s answers %s with: %s', (place, author_id, event, expected) => {
  const messages = [nth(1, { author_id })]
  const story = place === 'chat' ? startInChat(messages) : openComments(startStory(), messages)
  story.send(event, target)
  expect(getMenuTexts()).toBe(expected)
})

test.each([
  [benId, 'messages/edit-message-menu', { disable_replies: true }, 'reactions Translate Who Report Cancel'],
  [annId, 'messages/media-menu', { disable_replies: true }, 'Who Delete Cancel'],
  [annId, 'messages/media-menu', { deleted_at_timeuuid: anId(9) }, 'Who Delete Cancel'],
] as const)(
  'who may only read is offered nothing to write about a message by %s',
  (author_id, event, fields, expected) => {
    const story = startInChat([nth(1, { author_id })])
    story.send('rx-conversations-in-org', orgId, [{ conversation: aConversation({ creator_id: benId, ...fields }) }])
    story.send(event, target)
    expect(getMenuTexts()).toBe(expected)
  },
)

test.each([
  [1, benId, 'reactions Reply Report Cancel'],
  [2, benId, 'reactions Reply Report Cancel'],
  [2, annId, 'Quote Delete Cancel'],
])('the attachment of quoted message %i, by %s, has a menu, loaded or not: %s', (n, author_id, expected) => {
  const story = startInChat([nth(1)])
  const quote = { id: anId(n), author_id, body: 'Look' }
  story.send('messages/quoted-media-menu', { ...target, messageId: quote.id }, quote)
  expect(getMenuTexts()).toBe(expected)
  const [choice] = read('context-menu/available-data')?.items.filter(({ panel }) => !panel) ?? []
  story.send('new-context-menu/do-action', choice?.action ?? null)
  expect(read('messages/org-conversation-edit-quoted-message', chatId)).toMatchObject({ id: quote.id, author_id })
})

test.each([
  [['conversations-view', 'newsfeed/timeline-view'], 'newsfeed/timeline-view'],
  [['conversations-view', 'conversation-show-messages-view', 'newsfeed/timeline-view'], 'conversations-view'],
])('comments that were opened over %o go back to %s', (views, expected) => {
  const story = openComments(startStory({ ...aSignedInState(), viewStack: views.map((view) => ({ view })) }))
  story.send('conversations/close-conversation', ...chat)
  expect(read('top-view')?.view).toBe(expected)
})

describe('a translation', () => {
  const translated = nth(1, { body_translations: { de: 'eins' } })
  function getShown() {
    const message = findTarget(getState(), target)
    return message && (findShownTranslation(getState(), message) ?? message.body)
  }

  function startTranslated() {
    const story = startInChat([nth(1)])
    setPlatform({ language: 'de-AT' })
    story.send('not-your-message-flow/translate', target)
    const call = story.take('translate-message')
    expect(call.params.targetLang).toBe('de-AT')
    call.answer(translated)
    return story
  }

  test('is asked for once, and stays when its message comes again', () => {
    const story = startTranslated()
    story.send('rx-stream-frame', aMessageFrame(nth(1)))
    expect(getShown()).toBe('eins')
    story.send('not-your-message-flow/show-original', target)
    expect(getShown()).toBe('1')
    story.send('not-your-message-flow/translate', target)
    expect(getShown()).toBe('eins')
  })

  test('gives way to the original in another language, and to an edit', () => {
    const story = startTranslated()
    setPlatform({ language: 'fr' })
    expect(getShown()).toBe('1')
    setPlatform({ language: 'de' })
    story.send('rx-stream-frame', aMessageFrame(nth(1, { body: 'changed' })))
    expect(getShown()).toBe('changed')
  })
})

test('whoever has seen a message or a later one has read it, and a failed list can be asked for again', () => {
  const story = startInChat([nth(1)])
  const seen = (n: number, sort_name: string, time: Date | null) => ({
    'conversation-participant': aParticipant({ participant_id: anId(n), last_seen_message_time: time }),
    'org-user': anOrgUser({ user_id: anId(n), sort_name }),
  })
  story.send('messages/show-unread-ticks', target)
  story.take('conversation-participant-org-users').fail()
  expect(read('conversations/show-messages-view')?.unreadTicks.hasFailed).toBe(true)
  story.send('conversations/participant-org-users', ...chat)
  story
    .take('conversation-participant-org-users')
    .answer([
      seen(1, 'd', nth(1).message_time),
      seen(2, 'c', nth(2).message_time),
      seen(3, 'a', nth(0).message_time),
      seen(4, 'b', null),
    ])
  expect(read('conversations/participant-org-users')).toEqual({ seen: [anId(2), anId(1)], notSeen: [anId(3), anId(4)] })

  // Of thousands, only those who are drawn are kept.
  story.send('messages/keep-readers', [anId(2)])
  expect([1, 2].map((n) => read('org-user', anId(n))?.sort_name)).toEqual([undefined, 'c'])
})

test.each([
  ['participant', false],
  ['admin', true],
] as const)('where replies are disabled, a %s can send: %s', (role, canSend) => {
  const story = startInChat([])
  story.send('messages/assoc-edit-message', ...chat, { body: 'hello' })
  story.send('rx-conversations-in-org', orgId, [
    {
      conversation: aConversation({ creator_id: benId, disable_replies: true }),
      conversation_participant: aParticipant({ participant_data: { role } }),
    },
  ])
  story.send('messages/send-message', ...chat)
  if (canSend) story.take('send-message')
  expect(read('messages/org-conversation-edit-message', chatId)?.body).toBe(canSend ? undefined : 'hello')
})

test("only Android's own emoji codes are converted, and only there", () => {
  startStory()
  const encodings = (android: string) => [[], [], [], [], [], [], [android]]
  globalThis.emojiTable = { '😄': encodings('\ue415'), '🙂': encodings('-') }
  onTestFinished(() => void Reflect.deleteProperty(globalThis, 'emojiTable'))
  expect(toStandardEmoji('\ue415')).toBe('\ue415')
  setPlatform({ id: 'Android' })
  expect(toStandardEmoji('\ue415-\ue415')).toBe('😄-😄')
})
