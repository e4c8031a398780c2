// Reading, sending, editing and deleting messages.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { LastSeenMessageSchema } from '../../src/model/api/conversations'
import { isTimelineAddressed } from '../../src/model/conversations/kinds'
import { type ConversationMessage, MessageInputSchema } from '../../src/model/conversations/message'
import { extend, omit } from '../../src/model/derive'
import { isConversationAdmin } from '../../src/model/permissions/check'
import { permissionKeys } from '../../src/model/permissions/keys'
import { type Infer, integer, record, uuid } from '../../src/model/schema'
import { describeMessage, getNoticeOfMessage, removeActivity, rewriteActivity } from '../activity'
import { broadcast, type Happening } from '../broadcast'
import { raiseCount } from '../counts'
import { type Thread, takeTime } from '../data'
import { refuse } from '../http'
import { getPage } from '../paging'
import { type ConversationCall, inConversation, requirePermission } from '../routing'
import {
  addMessage,
  findQuote,
  getLiveMessage,
  getLiveMessages,
  getMessage,
  markSeen,
  noContent,
  requireLive,
} from '../threads'
import { toMessage } from '../views'

const PageSchema = record({
  limit: v.optional(integer),
  'after-message-id': v.optional(uuid),
  'before-message-id': v.optional(uuid),
})
/**
 * A new message must bring a `client_id`, since that is how a repeated request is recognized.
 */
const NewMessageSchema = extend(MessageInputSchema, { client_id: uuid })
/**
 * Without these two fields in the schema, an edit cannot give a message another client id.
 */
const EditSchema = omit(MessageInputSchema, ['client_id', 'external_uid'])

/** Field by field, because a body may hold anything else as well: an author, for instance. */
function getContent(thread: Thread, input: Infer<typeof EditSchema>) {
  const { body, media_ref = null, message_pic_url = null, message_video_url = null } = input
  // A single blank passes, as it is a non-empty string. An empty list of media counts as nothing,
  // so '' together with [] is refused.
  if (!(body || media_ref?.length || message_pic_url || message_video_url)) refuse(400, 'The message is empty')
  return {
    body,
    media_ref,
    message_pic_url,
    message_video_url,
    reply_to: findQuote(thread, input.reply_to?.id),
    at_mentions: input.at_mentions ?? { ids: [] },
  }
}

/**
 * The message is rendered anew for the seat that receives the frame, because parts of it, such as
 * the reader's own reaction, differ by person. The returned value is the caller's view. Edits and
 * deletions pass no `happening`, so they raise no count.
 */
function publish(call: ConversationCall, message: ConversationMessage, happening?: Happening): ConversationMessage {
  broadcast(call, call.thread, { toggle: 'message', ...happening }, (body, seat) => [
    'message',
    {
      ...body,
      'conversation-message': toMessage(seat, message),
      ...(message.deleted && { 'deleted-conversation-message-id': message.id }),
    },
  ])
  return toMessage(call, message)
}

/**
 * Only new messages come through here, with a notice for the activity list and a raised unread
 * count. Edits and deletions call `publish` directly.
 */
function publishNew(call: ConversationCall, message: ConversationMessage): ConversationMessage {
  const { data, thread } = call
  // Comments on a post do not count among the unread chats.
  const isCounted = !isTimelineAddressed(thread.conversation)
  return publish(call, message, {
    notice: getNoticeOfMessage(thread, message),
    raiseCounts: ({ participant }) => (isCounted ? [raiseCount(data, participant, 'conversation')] : []),
  })
}

export const messageRoutes = inConversation({
  'GET messages'(call) {
    const { thread, query } = call
    const { limit = 25, 'after-message-id': afterId, 'before-message-id': beforeId } = query(PageSchema)
    // The cursors arrive as ids but pages are cut by time. `getMessage` also finds deleted
    // messages, so a cursor survives the deletion of its message.
    const [after, before] = [afterId, beforeId].map((id) => (id ? getMessage(thread, id).message_time : undefined))
    const page = getPage(getLiveMessages(thread), (message) => message.message_time, { limit, after, before })
    return page.map((message) => toMessage(call, message))
  },

  'POST messages'(call) {
    const { data, thread, participant, orgUser, me } = call
    const input = call.body(NewMessageSchema)
    // A client that got no reply sends the same message again.
    const earlier = thread.messages.find(({ client_id }) => client_id === input.client_id)
    // This comes before the checks on the thread, so a repeat still gets its message if replies
    // were disabled in between. It returns without publishing, so nobody is told or counted twice.
    if (earlier) return earlier.author_id === me ? toMessage(call, earlier) : refuse(409, 'The client id is taken')
    requireLive(thread)
    if (thread.conversation.disable_replies && !isConversationAdmin(thread.conversation, participant, orgUser)) {
      refuse(403, 'Replies are disabled')
    }
    // The time comes from `takeTime` and not from the clock directly, because paging needs a
    // different time for each message, even for those sent at the same moment.
    const identity = { id: randomUUID(), client_id: input.client_id, author_id: me, message_time: takeTime(data) }
    // The content is checked before `addMessage` runs, so a refused message leaves no trace in the
    // thread.
    return publishNew(call, addMessage(thread, { ...getContent(thread, input), ...identity }))
  },

  'POST :messageId'(call) {
    const message = getLiveMessage(call.thread, call.params.messageId)
    if (message.author_id !== call.me) refuse(403, 'Only its author may change a message')
    // The stored message lies under the request, so a field that the client leaves out keeps its
    // value: an edit with only a `body` keeps its media, and its quote is looked up again by the
    // stored id. `getContent` may refuse, and it does so before anything is assigned.
    Object.assign(message, getContent(call.thread, { ...message, ...call.body(EditSchema) }), {
      edited: true,
      updated_at: new Date(),
    })
    // The translations are of the old text.
    delete message.body_translations
    // Activity entries hold their own description of the message, which would otherwise go on
    // showing the old text.
    rewriteActivity(call, (entry) => entry.message_id === message.id, describeMessage(message))
    return publish(call, message)
  },

  // Deleting again tells everybody again: only the frame takes the row out of the author's list.
  'DELETE :messageId'(call) {
    const message = getMessage(call.thread, call.params.messageId)
    // Authors may delete their own messages without a permission; anybody else needs this one.
    if (message.author_id !== call.me) requirePermission(call, permissionKeys.deleteAnyMessage)
    // The row stays in the thread, emptied and marked, so its id can still be found for paging and
    // for a repeated deletion.
    Object.assign(message, noContent, { deleted: true, updated_at: new Date() })
    delete message.body_translations
    // Runs before `publish`, so clients hear of the removed entries and the lower counts first and
    // of the message last.
    removeActivity(call, (entry) => entry.message_id === message.id)
    return publish(call, message)
  },

  'POST last-seen-messages'({ thread, participant, body }) {
    const message = getMessage(thread, body(LastSeenMessageSchema)['message-id'])
    // Looking at older messages does not make the newer ones unread.
    if (message.message_time > (participant.last_seen_message_time ?? 0)) markSeen(participant, message)
    return participant
  },
})
