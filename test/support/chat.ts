// Ann's chat with Ben, for the stories of an open conversation.
import { read } from '../../src/core/subscriptions'
import type { ConversationMessage } from '../../src/model/conversations/message'
import type { ShownMessage } from '../../src/state/org/messages'
import { aConversation, aMessage, anId, anOrgUser, aParticipant, benId, chatId, orgId } from './records'
import { type Story, startStory } from './story'

export const chat = [orgId, chatId] as const

/** Ben's n-th message, whose text is its number. */
export function nth(n: number, fields: Partial<ConversationMessage> = {}): ConversationMessage {
  return aMessage({
    id: anId(n),
    client_id: anId(n + 100_000),
    author_id: benId,
    body: String(n),
    message_time: new Date(n * 120_000),
    ...fields,
  })
}

export const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i)

/** As the service sends it: newest first. */
export const page = (from: number, to: number) =>
  range(from, to)
    .reverse()
    .map((n) => nth(n))

export function openChat(story: Story) {
  story.send('push-conversations-show-messages-view', ...chat)
  story
    .take('get-conversations-in-org')
    .answer([{ conversation: aConversation(), conversation_participant: aParticipant() }])
  return story.take('get-messages-in-conversation')
}

export function startInChat(messages: ConversationMessage[], story = startStory()): Story {
  openChat(story).answer(messages)
  return story
}

export function aMessageFrame(message: ConversationMessage, more: object = {}): unknown {
  const body = { notification_user_id: benId, muted: false, 'user-notifications-updated': null }
  const related = {
    'conversation-and-related': { conversation: aConversation(), conversation_participant: aParticipant() },
  }
  const author = anOrgUser({ user_id: benId, name: 'Ben Baker', username: 'ben' })
  return ['message', { ...body, ...related, 'author-org-user': author, 'conversation-message': message, ...more }]
}

export function getShownBodies(): string {
  return read('winlist/data', ['messages', ...chat])
    .showing.map(({ item }) => item as ShownMessage)
    .map((message) => (read('messages/unsent-edit', message.id) ?? message).body)
    .join(' ')
}
