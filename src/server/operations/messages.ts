// The messages of a conversation. Pages come newest first, and a cursor's own message is not on its page.
import { ConversationMessageSchema, type MessageInput, SentMessageSchema } from '../../model/conversations/message'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { each, one } from '../replies'
import { request } from '../transport'

interface Place {
  orgId: Uuid
  conversationId: Uuid
}

interface Paging {
  limit: number
  after?: Uuid | undefined
  before?: Uuid | undefined
}

function getMessages({ orgId, conversationId, limit, after, before }: Place & Paging) {
  const query = { limit, 'after-message-id': after, 'before-message-id': before }
  return request('GET', path`orgs/${orgId}/conversations/${conversationId}/messages`, { query }).then(
    each(ConversationMessageSchema),
  )
}

export const messageOperations = {
  'get-messages-in-conversation': getMessages,

  'get-messages-between-ids': async ({ after, before, ...place }: Place & Paging) => {
    const pages = await Promise.all([getMessages({ ...place, after }), getMessages({ ...place, before })])
    return { after: pages[0], before: pages[1] }
  },

  'send-message': ({ orgId, conversationId, message }: Place & { message: MessageInput }) =>
    request('POST', path`orgs/${orgId}/conversations/${conversationId}/messages`, { body: message }).then(
      one(SentMessageSchema),
    ),

  'edit-message': ({ orgId, conversationId, message }: Place & { message: MessageInput & { id: Uuid } }) =>
    request('POST', path`orgs/${orgId}/conversations/${conversationId}/${message.id}`, { body: message }).then(
      one(SentMessageSchema),
    ),

  'delete-message': ({ orgId, conversationId, messageId }: Place & { messageId: Uuid }) =>
    request('DELETE', path`orgs/${orgId}/conversations/${conversationId}/${messageId}`).then(one(SentMessageSchema)),
}
