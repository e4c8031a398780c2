// The messages of a conversation, page by page. No order is promised for the messages of a page.
import { toStandardEmoji } from '../../device/emoji'
import type { TranslationRequestSchema } from '../../model/api/conversations'
import {
  type ConversationMessage,
  ConversationMessageSchema,
  type MessageInput,
  SentMessageSchema,
} from '../../model/conversations/message'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { each, one } from '../replies'
import { request } from '../transport'
import { belowConversation, type InConversation, type OfMessage } from './params'

interface Paging {
  limit: number
  after?: Uuid | undefined
  before?: Uuid | undefined
}

/** Whether the pages after a message, and those before one, come with their oldest message first. */
const startWithOldest = { after: false, before: false }

/**
 * Messages of the same time have no other order than that of their page, which may come in either direction. When all
 * messages of a page have the same time, the direction of the last page counts.
 */
function newestFirst(page: ConversationMessage[], side: keyof typeof startWithOldest): ConversationMessage[] {
  const rise = Number(page.at(-1)?.message_time) - Number(page[0]?.message_time)
  if (rise) startWithOldest[side] = rise > 0
  return startWithOldest[side] ? [...page].reverse() : page
}

function getMessages({ orgId, conversationId, limit, after, before }: InConversation & Paging) {
  const query = { limit, 'after-message-id': after, 'before-message-id': before }
  return request('GET', path`orgs/${orgId}/conversations/${conversationId}/messages`, { query })
    .then(each(ConversationMessageSchema))
    .then((page) => newestFirst(page, after ? 'after' : 'before'))
}

interface Sent {
  message: MessageInput
  timeout: number
}

const toBody = (message: MessageInput): MessageInput => ({
  ...message,
  body: message.body && toStandardEmoji(message.body),
})

export const messageOperations = {
  'get-messages-in-conversation': getMessages,

  'get-messages-between-ids': async ({ after, before, ...place }: InConversation & Paging) => {
    const pages = await Promise.all([getMessages({ ...place, after }), getMessages({ ...place, before })])
    return { after: pages[0], before: pages[1] }
  },

  /** A page may lack its cursor's message. So the older page begins at the oldest newer one, and holds the wanted one. */
  'get-messages-around-id': async ({ after, ...place }: InConversation & Paging) => {
    const newer = await getMessages({ ...place, after })
    const [oldest] = [...newer].sort((a, b) => Number(a.message_time) - Number(b.message_time))
    const older = await getMessages({ ...place, before: oldest?.id })
    return [...newer, ...older]
  },

  'send-message': ({ orgId, conversationId, message, timeout }: InConversation & Sent) =>
    request('POST', path`orgs/${orgId}/conversations/${conversationId}/messages`, {
      body: toBody(message),
      timeout,
    }).then(one(SentMessageSchema)),

  'edit-message': ({ orgId, conversationId, message }: InConversation & { message: MessageInput & { id: Uuid } }) =>
    request('POST', path`orgs/${orgId}/conversations/${conversationId}/${message.id}`, { body: toBody(message) }).then(
      one(SentMessageSchema),
    ),

  'delete-message': ({ orgId, conversationId, messageId }: OfMessage) =>
    request('DELETE', path`orgs/${orgId}/conversations/${conversationId}/${messageId}`).then(one(SentMessageSchema)),

  'translate-message': ({ targetLang, ...ids }: OfMessage & { targetLang: string }) =>
    request('POST', belowConversation(ids, path`messages/${ids.messageId}/translate`), {
      body: { 'target-lang': targetLang } satisfies Sendable<typeof TranslationRequestSchema>,
    }).then(one(ConversationMessageSchema)),
}
