// The sample activity lists follow from the conversations: comments on one's posts, reactions to them, and mentions.
import { isTimelineAddressed } from '../../src/model/conversations/kinds'
import type { ConversationMessage } from '../../src/model/conversations/message'
import type { ActivityDetails } from '../../src/model/notifications/activity'
import { getConversationNotificationType } from '../../src/model/notifications/objectTypes'
import type { Uuid } from '../../src/model/schema'
import { raiseCount } from '../counts'
import { type Data, getSeat, type Thread } from '../data'
import { fixedId } from './ids'
import { getTime } from './script'

interface Happening {
  userId: Uuid
  time: Date
  messageId: Uuid | null
  details: ActivityDetails
}

export function addActivity(data: Data, start: Date): void {
  const lastRead = getTime('1d 13:00', start)
  for (const thread of data.threads.values()) {
    const happenings = [...thread.messages.flatMap((message) => fromMessage(thread, message)), ...fromReactions(thread)]
    for (const { userId, time, messageId, details } of happenings) {
      const read = time < lastRead
      if (!read) raiseCount(data, getSeat(thread, userId).participant, 'conversation-activity')
      data.activity.push({
        org_id: thread.conversation.org_id,
        user_id: userId,
        notification_timeuuid: fixedId('activity', data.activity.length + 1),
        notification_time: time,
        conversation_id: thread.conversation.id,
        message_id: messageId,
        read,
        muted: false,
        has_badge: !read,
        details,
      })
    }
  }
}

function describe({ conversation }: Thread, author_id: Uuid) {
  return {
    conversation_id: conversation.id,
    conversation_creator_id: conversation.creator_id,
    conversation_name: conversation.name,
    conversation_type: conversation.type,
    conversation_object_type: getConversationNotificationType(conversation),
    author_id,
  }
}

function getPostAuthorIds({ conversation }: Thread): Uuid[] {
  return isTimelineAddressed(conversation) && conversation.creator_id ? [conversation.creator_id] : []
}

function fromMessage(thread: Thread, message: ConversationMessage): Happening[] {
  const { id, type, body, media_ref, message_time, author_id, at_mentions } = message
  const fields = { message_id: id, message_type: type, message_body: body, message_media_ref: media_ref, message_time }
  const details: ActivityDetails = ['message', { ...describe(thread, author_id), ...fields }]
  const userIds = [...getPostAuthorIds(thread), ...(at_mentions?.ids ?? [])]
  return userIds.map((userId) => ({ userId, time: message_time, messageId: id, details }))
}

function fromReactions(thread: Thread): Happening[] {
  return [...thread.participants.values()].flatMap(({ participant_id, participant_reaction_tag: reaction_tag }, i) => {
    if (!reaction_tag) return []
    const time = new Date(thread.conversation.created_at.getTime() + (i + 1) * 61_000)
    const details: ActivityDetails = ['reaction', { ...describe(thread, participant_id), reaction_tag }]
    return getPostAuthorIds(thread).map((userId) => ({ userId, time, messageId: null, details }))
  })
}
