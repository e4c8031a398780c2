// The activity lists: who gets an entry for what, and keeping the entries and their counts in step with later changes.
import { randomUUID } from 'node:crypto'
import { isTimelineAddressed } from '../src/model/conversations/kinds'
import { printMediaRef } from '../src/model/conversations/mediaRef'
import type { ConversationMessage } from '../src/model/conversations/message'
import type { ConversationParticipant } from '../src/model/conversations/participant'
import { selectFields } from '../src/model/derive'
import { type ActivityDetails, ActivityKeySchema, type OrgUserActivityEntry } from '../src/model/notifications/activity'
import type { UserNotificationUpdate } from '../src/model/notifications/countUpdate'
import type { MutePreferences } from '../src/model/notifications/mute'
import { getConversationNotificationType } from '../src/model/notifications/objectTypes'
import type { Uuid } from '../src/model/schema'
import { changeCount } from './counts'
import type { Data, Thread } from './data'
import type { Call } from './routing'
import { getMentionedIds } from './threads'

type Entry = OrgUserActivityEntry

/** Something that belongs in the activity lists of these people. Its author gets no entry, even when named. */
export interface Notice {
  userIds: (Uuid | null | undefined)[]
  details: ActivityDetails
}

export function describeConversation({ conversation }: Thread) {
  return {
    conversation_id: conversation.id,
    conversation_creator_id: conversation.creator_id,
    conversation_name: conversation.name,
    conversation_type: conversation.type,
    conversation_object_type: getConversationNotificationType(conversation),
    conversation_media_ref: conversation.media_ref?.map(printMediaRef) ?? null,
  }
}

export function describeMessage({ id, type, body, media_ref, message_time, reply_to }: ConversationMessage) {
  return {
    message_id: id,
    message_type: type,
    message_body: body,
    message_media_ref: media_ref,
    message_time,
    ...(reply_to && { message_reply_to: reply_to }),
  }
}

/** For those whom a message mentions or answers, and for the author of the post that it comments on. */
export function getNoticeOfMessage(thread: Thread, message: ConversationMessage): Notice {
  const { conversation, messages } = thread
  const answered = messages.find(({ id }) => id === message.reply_to?.id)
  const postAuthorId = isTimelineAddressed(conversation) ? conversation.creator_id : null
  return {
    userIds: [...getMentionedIds(message.body), answered?.author_id, postAuthorId],
    details: [
      'message',
      { ...describeConversation(thread), ...describeMessage(message), author_id: message.author_id },
    ],
  }
}

export function getNoticeOfPost(thread: Thread, author_id: Uuid): Notice {
  return {
    userIds: getMentionedIds(thread.conversation.name),
    details: ['conversation-created', { ...describeConversation(thread), author_id }],
  }
}

/** For the author of the message, or without one, of the conversation. */
export function getNoticeOfReaction(
  thread: Thread,
  author_id: Uuid,
  reaction_tag: string,
  message?: ConversationMessage,
): Notice {
  const reaction = { ...describeConversation(thread), author_id, reaction_tag }
  if (!message) return { userIds: [thread.conversation.creator_id], details: ['reaction', reaction] }
  return { userIds: [message.author_id], details: ['message-reaction', { ...reaction, ...describeMessage(message) }] }
}

export function isMeantFor({ userIds, details }: Notice, userId: Uuid): boolean {
  return userIds.includes(userId) && details[1].author_id !== userId
}

export function addEntry(data: Data, participant: ConversationParticipant, { details }: Notice, time: Date): Entry {
  const entry = {
    org_id: participant.org_id,
    user_id: participant.participant_id,
    notification_timeuuid: randomUUID(),
    notification_time: time,
    conversation_id: participant.conversation_id,
    message_id: details[0] === 'message' || details[0] === 'message-reaction' ? details[1].message_id : null,
    read: false,
    muted: participant.mute?.all ?? false,
    has_badge: true,
    details,
  }
  data.activity.push(entry)
  return entry
}

/** Sets the counts of these entries' conversations: each is the number of its entries that have a badge. */
export function recount(data: Data, entries: Entry[]): UserNotificationUpdate[] {
  const getKey = ({ user_id, conversation_id }: Entry) => `${user_id} ${conversation_id}`
  return [...new Map(entries.map((entry) => [getKey(entry), entry]))].map(([key, entry]) => {
    const { org_id, user_id, conversation_id: object_id } = entry
    const count = data.activity.filter((other) => other.has_badge && getKey(other) === key).length
    return changeCount(data, { org_id, user_id, object_type: 'conversation-activity', object_id }, () => count)
  })
}

function byUser(entries: Entry[]): [Uuid, Entry[]][] {
  const userIds = new Set(entries.map(({ user_id }) => user_id))
  return [...userIds].map((userId) => [userId, entries.filter(({ user_id }) => user_id === userId)])
}

export function sendEntries({ send }: Call, entries: Entry[]): void {
  for (const [userId, own] of byUser(entries)) send(userId, ['user-activity-notifications-updated', own])
}

/** After an edit, so that no entry goes on quoting the old text. */
export function rewriteActivity(call: Call, isMeant: (entry: Entry) => boolean, fields: object): void {
  const entries = call.data.activity.filter(isMeant)
  for (const { details } of entries) Object.assign(details[1], fields)
  sendEntries(call, entries)
}

export function removeActivity({ data, send }: Call, isMeant: (entry: Entry) => boolean): void {
  const removed = data.activity.filter(isMeant)
  data.activity = data.activity.filter((entry) => !removed.includes(entry))
  for (const [userId, own] of byUser(removed)) {
    send(userId, ['user-activity-notifications-deleted', own.map((entry) => selectFields(ActivityKeySchema, entry))])
    send(userId, ['user-notifications-updated', recount(data, own)])
  }
}

/** The participant's entries about the conversation show whether it is muted, so they change with it. */
export function setMute(call: Call, participant: ConversationParticipant, mute: MutePreferences): void {
  participant.mute = mute
  const muted = mute.all ?? false
  const changed = call.data.activity.filter(
    (entry) =>
      entry.user_id === participant.participant_id &&
      entry.conversation_id === participant.conversation_id &&
      entry.muted !== muted,
  )
  for (const entry of changed) entry.muted = muted
  sendEntries(call, changed)
}
