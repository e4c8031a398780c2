// The open websockets: what clients say on them, and sending frames to their users.
import * as v from 'valibot'
import type { WebSocket } from 'ws'
import { log } from '../src/core/log'
import { type Infer, keyword, parse, record, taggedPair, type Uuid, uuid } from '../src/model/schema'
import { ConversationActivitySubscriptionSchema, type StreamMessage } from '../src/model/streamMessage'
import type { Data, Login } from './data'
import { fromJson } from './http'
import type { Manner } from './manner'

/**
 * What is followed belongs to the socket, not to the user, so two windows of one person can follow
 * different conversations.
 */
interface Connection {
  socket: WebSocket
  login: Login
  followedConversationIds: Uuid[]
}

/**
 * A frame is a pair of tag and payload. What does not fit is logged and dropped before it reaches
 * #hear, whose switch passes over the two last tags.
 */
const ClientFrameSchema = taggedPair(keyword, {
  ping: v.unknown(),
  'subscribe-conversation-activity': v.nullable(v.array(ConversationActivitySubscriptionSchema)),
  'conversation-activity': record({ conversation_id: uuid }),
  'mark-post-as-seen': record({ 'conversation-id': uuid }),
  // These two change nothing here: everybody in an org takes part in all its posts, and hears of them anyway.
  'subscribe-org-news-timelines': v.unknown(),
  'subscribe-timeline-activity': v.unknown(),
})

export class LiveStream {
  readonly #data: Data
  readonly #manner: Manner
  /**
   * One user may have several entries. An entry leaves on the socket's close event, so close and
   * cut do not remove it themselves.
   */
  readonly #connections = new Set<Connection>()

  constructor(data: Data, manner: Manner) {
    this.#data = data
    this.#manner = manner
  }

  welcome(socket: WebSocket, login: Login): void {
    const connection: Connection = { socket, login, followedConversationIds: [] }
    this.#connections.add(connection)
    socket.on('message', (text) => {
      // The manner has to translate before the parse, since the ids that come out of it are
      // compared with stored ones as they are.
      const frame = parse(ClientFrameSchema, this.#manner.hear(fromJson(text.toString())))
      if (frame.ok) this.#hear(connection, frame.value)
      else log.warn('The stand-in does not understand a frame')
    })
    socket.on('close', () => this.#connections.delete(connection))
    // Node throws an error event that has no listener, which would end the whole process for one
    // broken socket.
    socket.on('error', (error) => log.warn('A socket of the stand-in failed:', error.message))
  }

  hasListener(userId: Uuid): boolean {
    return [...this.#connections].some(({ login }) => login.account.id === userId)
  }

  /**
   * The text goes out as it is, to every socket of the user, so the caller has to put the frame
   * into the manner's words first.
   */
  send(userId: Uuid, text: string): void {
    for (const { socket, login } of this.#connections) if (login.account.id === userId) socket.send(text)
  }

  close(isMeant: (login: Login) => boolean): void {
    for (const { socket, login } of this.#connections) if (isMeant(login)) socket.close()
  }

  /** Without a closing handshake, as when the network goes away. */
  cut(isMeant: (login: Login) => boolean = () => true): void {
    for (const { socket, login } of this.#connections) if (isMeant(login)) socket.terminate()
  }

  #hear(connection: Connection, [tag, payload]: Infer<typeof ClientFrameSchema>): void {
    const userId = connection.login.account.id
    switch (tag) {
      case 'ping':
        connection.socket.send(this.#manner.say(['pong', {}] satisfies StreamMessage))
        break
      case 'subscribe-conversation-activity':
        // Each subscription replaces the list before it, and null leaves it empty.
        connection.followedConversationIds = payload?.map(({ conversation_id }) => conversation_id) ?? []
        break
      case 'conversation-activity':
        this.#passOnTyping(userId, payload.conversation_id)
        break
      case 'mark-post-as-seen':
        // A mark for an unknown conversation, or from somebody outside it, does nothing.
        this.#findThreadOf(userId, payload['conversation-id'])?.viewerIds.add(userId)
    }
  }

  #passOnTyping(typistId: Uuid, conversation_id: Uuid): void {
    const thread = this.#findThreadOf(typistId, conversation_id)
    if (!thread) return
    // The typist comes from the login and the org from the thread, so nothing but the
    // conversation's id is taken from the client.
    const activity = { org_id: thread.conversation.org_id, conversation_id, active_user_id: typistId }
    const frame: StreamMessage = ['conversation-activity', { ...activity, activity_time: new Date() }]
    for (const { socket, login, followedConversationIds } of this.#connections) {
      // Comparing accounts, not sockets, also keeps the frame from the typist's other windows.
      const isColleague = login.account.id !== typistId && thread.participants.has(login.account.id)
      if (isColleague && followedConversationIds.includes(conversation_id)) socket.send(this.#manner.say(frame))
    }
  }

  /**
   * Gives undefined both for a missing thread and for one that the user takes no part in, so
   * callers treat the two alike.
   */
  #findThreadOf(userId: Uuid, conversationId: Uuid) {
    const thread = this.#data.threads.get(conversationId)
    return thread?.participants.has(userId) ? thread : undefined
  }
}
