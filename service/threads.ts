// Conversations and messages: how they are made, and who takes part in them.
import { isUuid } from '../src/core/ids'
import type { Conversation } from '../src/model/conversations/conversation'
import { isGroupConversation } from '../src/model/conversations/kinds'
import type { ConversationMessage, ReplyTo } from '../src/model/conversations/message'
import type { ConversationParticipant } from '../src/model/conversations/participant'
import { toQuote } from '../src/model/conversations/quote'
import type { Uuid } from '../src/model/schema'
import { findMentions } from '../src/model/text/mentions'
import { toAddressee } from './addressees'
import type { Data, Thread } from './data'
import { refuse } from './http'

/**
 * The fields that have no default in addThread. All others may be left out.
 */
type NewConversation = Pick<Thread['conversation'], 'org_id' | 'id' | 'type' | 'creator_id' | 'created_at'> &
  Partial<Conversation>

/**
 * Makes the conversation with a seat for each user and registers it at once. `fields` is spread
 * last, so whatever the caller gives wins over the defaults, null included.
 */
export function addThread(data: Data, fields: NewConversation, userIds: Uuid[]): Thread {
  const conversation = {
    name: null,
    created_at_timeuuid: fields.id,
    deleted_at: null,
    deleted_at_timeuuid: null,
    deleted_by_user_id: null,
    disable_replies: false,
    ...(fields.type === 'private' && { participant_ids: new Set(userIds) }),
    ...fields,
  }
  // Keyed by user id, so an id given twice still makes one participant.
  const participants = new Map(userIds.map((id) => [id, newParticipant(conversation, id)]))
  // Only group conversations list addressees; for other kinds the list is empty. The creator is
  // admin here by the same rule as in newParticipant, and the two must agree.
  const addressees = (isGroupConversation(conversation) ? userIds : []).map((id) =>
    toAddressee(conversation, { type: 'user', id, role: id === conversation.creator_id ? 'admin' : 'participant' }),
  )
  const thread: Thread = {
    conversation,
    pollOrSwap: {},
    addressees,
    participants,
    messages: [],
    messageReactions: new Map(),
    viewerIds: new Set(),
  }
  // An existing thread with the same id would be replaced. The seed relies on the thread being
  // counted from here on when it numbers messages.
  data.threads.set(conversation.id, thread)
  return thread
}

/**
 * Starts with nothing seen. `participant_read` is not set, and toFeedPost shows that as unread. If
 * `creator_id` is null, nobody becomes admin.
 */
export function newParticipant({ org_id, id, type, creator_id }: Conversation, userId: Uuid): ConversationParticipant {
  return {
    org_id,
    conversation_id: id,
    conversation_type: type,
    participant_id: userId,
    participant_type: 'user',
    participant_data: { role: userId === creator_id ? 'admin' : 'participant' },
    mute: {},
    archived: false,
    last_seen_message_id: null,
    last_seen_message_time: null,
  }
}

/**
 * A message's content fields, all empty. addMessage lays them under the given fields, so a message
 * with only a body still has the other keys as null.
 */
export const noContent = { body: null, media_ref: null, message_pic_url: null, message_video_url: null, reply_to: null }

type NewMessage = Pick<ConversationMessage, 'id' | 'client_id' | 'author_id' | 'message_time'> &
  Partial<ConversationMessage>

/**
 * Appends without sorting, and the last in the list is taken for the newest elsewhere, so messages
 * must be added in order of time. The returned object is the one in the thread: a change to it
 * changes the thread.
 */
export function addMessage({ conversation, messages }: Thread, fields: NewMessage): ConversationMessage {
  const message = {
    org_id: conversation.org_id,
    conversation_id: conversation.id,
    type: 'text',
    ...noContent,
    ...fields,
  }
  messages.push(message)
  return message
}

/** Of a reply's quote, only the id is believed. Otherwise anybody could be quoted with words that they never wrote. */
export function findQuote({ messages }: Thread, messageId: Uuid | undefined): ReplyTo | null {
  const quoted = messages.find(({ id }) => id === messageId)
  return quoted ? toQuote(quoted) : null
}

/**
 * Deleted messages stay in the list with a mark, so counts and previews have to go through here.
 */
export function getLiveMessages(thread: Thread): ConversationMessage[] {
  return thread.messages.filter((message) => !message.deleted)
}

/**
 * Searches from the end and skips deleted messages. If none is left, the time of creation stands
 * in, so there is always a time to sort by.
 */
export function getLastMessageTime(thread: Thread): Date {
  return thread.messages.findLast((message) => !message.deleted)?.message_time ?? thread.conversation.created_at
}

/**
 * Sets both fields together, as they describe one message. It does not compare with the former
 * mark, so an older message moves it back.
 */
export function markSeen(participant: ConversationParticipant, message: ConversationMessage): void {
  participant.last_seen_message_id = message.id
  participant.last_seen_message_time = message.message_time
}

/**
 * Finds deleted messages too. Use getLiveMessage where those must be refused.
 */
export function getMessage(thread: Thread, messageId: Uuid | undefined): ConversationMessage {
  return thread.messages.find(({ id }) => id === messageId) ?? refuse(404, 'No such message')
}

export function getLiveMessage(thread: Thread, messageId: Uuid | undefined): ConversationMessage {
  const message = getMessage(thread, messageId)
  return message.deleted ? refuse(404, 'The message is deleted') : message
}

/**
 * A mention may hold something other than a user id, and those are dropped. A null text gives an
 * empty list.
 */
export function getMentionedIds(text: string | null): Uuid[] {
  return findMentions(text ?? '').filter(isUuid)
}

export function requireLive({ conversation }: Thread): void {
  if (conversation.deleted_at) refuse(403, 'The conversation is retired')
}

/** A client that got no reply asks for the same conversation again. */
export function findMadeBefore(data: Data, clientId: Uuid | null | undefined, me: Uuid): Thread | undefined {
  // The test for `clientId` is needed: without it, an undefined id would match the first
  // conversation that has no client id.
  const thread = [...data.threads.values()].find(({ conversation }) => clientId && conversation.client_id === clientId)
  // Three outcomes: the caller's own conversation is returned, somebody else's is refused with
  // 409, and no match gives undefined, so that a new one can be made.
  return thread && thread.conversation.creator_id !== me ? refuse(409, 'The client id is taken') : thread
}
