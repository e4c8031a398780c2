// Reading, sending, editing and deleting messages.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { isTimelineAddressed } from '../../src/model/conversations/kinds'
import { type ConversationMessage, MessageInputSchema } from '../../src/model/conversations/message'
import { extend, omit } from '../../src/model/derive'
import { type Infer, record, type Uuid, uuid } from '../../src/model/schema'
import { raiseCount } from '../counts'
import { type Thread, takeTime } from '../data'
import { refuse } from '../http'
import { getPage, limitText } from '../paging'
import { type ConversationCall, inConversation } from '../routing'
import { addMessage, getLiveMessages, markSeen, noContent, toFrameBody } from '../threads'

const PageSchema = record({
  limit: limitText,
  'after-message-id': v.optional(uuid),
  'before-message-id': v.optional(uuid),
})
const NewMessageSchema = extend(MessageInputSchema, { client_id: uuid })
const EditSchema = omit(MessageInputSchema, ['client_id', 'external_uid'])

function getMessage(thread: Thread, messageId: Uuid | undefined): ConversationMessage {
  return thread.messages.find(({ id }) => id === messageId) ?? refuse(404, 'No such message')
}

function getOwnMessage({ thread, params, me }: ConversationCall): ConversationMessage {
  const message = getMessage(thread, params.messageId)
  return message.author_id === me ? message : refuse(403, 'Only its author may change a message')
}

/** Field by field, because a body may hold anything else as well: an author, for instance. */
function getContent(input: Infer<typeof EditSchema>) {
  const { body, media_ref = null, message_pic_url = null, message_video_url = null, reply_to = null } = input
  if (!(body?.trim() || media_ref?.length || message_pic_url || message_video_url)) refuse(400, 'The message is empty')
  return {
    body,
    media_ref,
    message_pic_url,
    message_video_url,
    reply_to,
    at_mentions: input.at_mentions ?? { ids: [] },
  }
}

/** Tells every participant, the author included. */
function publish(call: ConversationCall, message: ConversationMessage, { isNew = false } = {}): ConversationMessage {
  const { data, orgUser, thread } = call
  // Comments on a post do not count among the unread chats.
  const isCounted = isNew && !isTimelineAddressed(thread.conversation)
  for (const [userId, participant] of thread.participants) {
    const counts = isCounted && userId !== call.me ? [raiseCount(data, participant, 'conversation')] : null
    call.send(userId, [
      'message',
      {
        ...toFrameBody(data, { thread, participant }, orgUser),
        'user-notifications-updated': counts,
        'conversation-message': message,
        ...(message.deleted && { 'deleted-conversation-message-id': message.id }),
      },
    ])
  }
  return message
}

export const messageRoutes = inConversation({
  'GET messages'({ thread, query }) {
    const { limit = 25, 'after-message-id': afterId, 'before-message-id': beforeId } = query(PageSchema)
    const [after, before] = [afterId, beforeId].map((id) => (id ? getMessage(thread, id).message_time : undefined))
    return getPage(getLiveMessages(thread), (message) => message.message_time, { limit, after, before })
  },

  'POST messages'(call) {
    const { data, thread, participant, me } = call
    const input = call.body(NewMessageSchema)
    // A client that got no reply sends the same message again.
    const earlier = thread.messages.find(({ client_id }) => client_id === input.client_id)
    if (earlier) return earlier.author_id === me ? earlier : refuse(409, 'The client id is taken')
    if (thread.conversation.disable_replies && participant.participant_data?.role !== 'admin') {
      refuse(403, 'Replies are disabled')
    }
    const identity = { id: randomUUID(), client_id: input.client_id, author_id: me, message_time: takeTime(data) }
    return publish(call, addMessage(thread, { ...getContent(input), ...identity }), { isNew: true })
  },

  'POST :messageId'(call) {
    const message = getOwnMessage(call)
    if (message.deleted) refuse(404, 'The message is deleted')
    const content = getContent({ ...message, ...call.body(EditSchema) })
    return publish(call, Object.assign(message, content, { edited: true, updated_at: new Date() }))
  },

  // Deleting again tells everybody again: only the frame takes the row out of the author's list.
  'DELETE :messageId': (call) =>
    publish(call, Object.assign(getOwnMessage(call), noContent, { deleted: true, updated_at: new Date() })),

  'POST last-seen-messages'({ thread, participant, body }) {
    const message = getMessage(thread, body(record({ 'message-id': uuid }))['message-id'])
    // Looking at older messages does not make the newer ones unread.
    if (message.message_time > (participant.last_seen_message_time ?? 0)) markSeen(participant, message)
    return participant
  },
})
