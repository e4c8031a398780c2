// A plain model of the service for random stories: one chat with its messages, among other conversations.
import type { ConversationMessage } from '../../src/model/conversations/message'
import type { ParticipantFeedPost } from '../../src/model/feeds/feedPost'
import type { ApiCall, Operations } from '../../src/server/api.effects'
import { aMessageFrame, nth, range } from './chat'
import { aConversation, aFeedPost, anId, annId, aParticipant, chatId } from './records'

type Call = {
  [Name in keyof Operations]: { operation: Name; params: Parameters<Operations[Name]>[0] }
}[keyof Operations]

/** What a service may choose: how many records a page has at most, and what a copy of a message tells. */
export interface Manner {
  pageSize?: number
  /** Deleted messages count for the size of a page, and then stay in it or are left out. */
  deleted?: 'kept' | 'left out'
  /** Every other copy lacks the client id. */
  hidesClientIds?: boolean
}

export class PlainService {
  /** Oldest first. Deleted messages stay, as they do in the service, where they are still good as cursors. */
  readonly messages: ConversationMessage[]
  readonly posts: ParticipantFeedPost[]
  /** Sent on the live stream and not yet received. */
  readonly frames: unknown[] = []
  isStreamSilent = false
  readonly #manner: Manner
  #clock: number
  #copies = 0

  constructor(messageCount: number, conversationCount: number, manner: Manner = {}) {
    this.#manner = manner
    this.messages = range(1, messageCount).map((n) => nth(n))
    this.#clock = 1000
    this.posts = range(0, conversationCount).map((n) =>
      aFeedPost({
        conversation_id: n === 0 ? chatId : anId(500_000 + n),
        conversation_last_message_time: new Date(n),
        archived: n % 3 === 1,
      }),
    )
  }

  getMessages(): ConversationMessage[] {
    return this.messages.filter(({ deleted }) => !deleted)
  }

  /** Newest first. */
  getPosts(archived: boolean): ParticipantFeedPost[] {
    return this.posts
      .filter((post) => post.archived === archived)
      .sort((a, b) => Number(b.conversation_last_message_time) - Number(a.conversation_last_message_time))
  }

  addMessage(fields: Partial<ConversationMessage> = {}): ConversationMessage {
    const message = nth(++this.#clock, fields)
    this.messages.push(message)
    this.#publish(this.changePost(chatId, { conversation_last_message_time: message.message_time }), message)
    return message
  }

  changeMessage(id: string, fields: Partial<ConversationMessage>): ConversationMessage | undefined {
    const index = this.messages.findIndex((message) => message.id === id && !message.deleted)
    const old = this.messages[index]
    if (!old) return undefined
    const message = { ...old, ...fields, updated_at: new Date(1e13 + ++this.#clock) }
    this.messages[index] = message
    this.#publish(this.changePost(chatId, {}), message)
    return message
  }

  /** A new message moves its conversation to the top; an edit changes the row where it stands. */
  touchConversation(id: string, isNewMessage: boolean): void {
    const message = nth(++this.#clock, { conversation_id: id })
    const time = isNewMessage && { conversation_last_message_time: message.message_time }
    this.#publish(this.changePost(id, { conversation_last_message_id: message.id, ...time }), message)
  }

  changePost(id: string, fields: Partial<ParticipantFeedPost>): ParticipantFeedPost {
    const index = this.posts.findIndex((post) => post.conversation_id === id)
    const post = { ...(this.posts[index] as ParticipantFeedPost), ...fields }
    this.posts[index] = post
    return post
  }

  getBundle(id: string) {
    const { archived } = this.changePost(id, {})
    return {
      conversation: aConversation({ id }),
      conversation_participant: aParticipant({ conversation_id: id, archived }),
    }
  }

  /** Undefined is a refusal. */
  serve(request: ApiCall): unknown {
    const call = request as Call
    switch (call.operation) {
      case 'get-messages-in-conversation': {
        const { after, before, limit } = call.params
        const index = this.messages.findIndex(({ id }) => id === (after ?? before))
        const side = after ? this.messages.slice(index + 1) : this.messages.slice(0, before ? index : undefined)
        return this.#cutMessages(after ? side : side.toReversed(), limit)
          .sort((a, b) => Number(b.message_time) - Number(a.message_time))
          .map((message) => this.#copy(message))
      }
      case 'user-newsfeed': {
        const { after, before, archived } = call.params.query ?? {}
        const posts = this.getPosts(archived === 'yes').filter(
          ({ conversation_last_message_time: time }) =>
            (!after || time > new Date(after)) && (!before || time < new Date(before)),
        )
        const { pageSize = 10 } = this.#manner
        return { posts: after ? posts.slice(-pageSize) : posts.slice(0, pageSize) }
      }
      case 'send-message': {
        const { client_id, body } = call.params.message
        const earlier = this.messages.find((message) => message.client_id === client_id)
        return this.#copy(earlier ?? this.addMessage({ client_id, body, author_id: annId }))
      }
      case 'edit-message':
        return this.#copy(this.changeMessage(call.params.message.id, { body: call.params.message.body }))
      case 'delete-message':
        return this.#copy(this.changeMessage(call.params.messageId, { deleted: true }))
      case 'get-conversation-participant':
        return this.getBundle(call.params.conversationId).conversation_participant
      case 'upsert-conversation-participant': {
        const { conversation_id: id, archived } = call.params.participant
        this.changePost(id, { archived: archived === true })
        return this.getBundle(id).conversation_participant
      }
      case 'get-conversations-in-org':
        return call.params.conversationIds.map((id) => this.getBundle(id))
      default:
        return undefined
    }
  }

  /** The page at the start of the messages. Only the last one is empty. */
  #cutMessages(messages: ConversationMessage[], limit: number): ConversationMessage[] {
    const { pageSize = limit, deleted } = this.#manner
    const live = messages.filter((message) => !message.deleted)
    if (!deleted) return live.slice(0, pageSize)
    if (deleted === 'kept') return messages.slice(0, pageSize)
    const first = messages.indexOf(live[0] as ConversationMessage)
    return messages.slice(first, first + pageSize).filter((message) => live.includes(message))
  }

  #copy<M extends ConversationMessage | undefined>(message: M): M {
    const isHidden = this.#manner.hidesClientIds && this.#copies++ % 2 === 0
    return message && isHidden ? { ...message, client_id: null } : message
  }

  #publish(post: ParticipantFeedPost, message: ConversationMessage): void {
    const related = { 'feed-post': post, 'conversation-and-related': this.getBundle(post.conversation_id) }
    if (!this.isStreamSilent) this.frames.push(aMessageFrame(this.#copy(message), related))
  }
}
