// What a reply holds of the message that it answers.
import type { ConversationMessage, ReplyTo } from './message'
import { getMessageMediaRefs } from './messageMedia'

type Quotable = Pick<
  ConversationMessage,
  'id' | 'author_id' | 'message_time' | 'body' | 'media_ref' | 'message_pic_url' | 'message_video_url'
>

export function toQuote(message: Quotable): ReplyTo {
  const { id, author_id, message_time, body } = message
  return { id, author_id, message_time, body: body ?? undefined, media_ref: getMessageMediaRefs(message) }
}
