// Conversations and messages: how they are made, and the forms in which each participant gets to see them.
import type { Conversation, ConversationWithRelated } from '../src/model/conversations/conversation'
import { isTimelineAddressed } from '../src/model/conversations/kinds'
import type { ConversationMessage, RecentMessage } from '../src/model/conversations/message'
import type { ConversationParticipant } from '../src/model/conversations/participant'
import type { ReactionCounts } from '../src/model/conversations/reaction'
import type { ParticipantFeedPost, RecentMessagesEntry } from '../src/model/feeds/feedPost'
import type { FeedTag } from '../src/model/feeds/tags'
import type { Timeline } from '../src/model/feeds/timeline'
import type { OrgUser } from '../src/model/people/orgUser'
import type { Uuid } from '../src/model/schema'
import type { BodyWithRelated } from '../src/model/streamMessage'
import { findMentions } from '../src/model/text/mentions'
import { type Data, findOrgUser, type Seat, type Thread } from './data'

type NewConversation = Pick<Thread['conversation'], 'org_id' | 'id' | 'type' | 'creator_id' | 'created_at'> &
  Partial<Conversation>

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
  const participants = new Map(userIds.map((id) => [id, newParticipant(conversation, id)]))
  const thread: Thread = { conversation, pollOrSwap: {}, participants, messages: [], viewerIds: new Set() }
  data.threads.set(conversation.id, thread)
  return thread
}

function newParticipant({ org_id, id, type, creator_id }: Conversation, userId: Uuid): ConversationParticipant {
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

export const noContent = { body: null, media_ref: null, message_pic_url: null, message_video_url: null, reply_to: null }

type NewMessage = Pick<ConversationMessage, 'id' | 'client_id' | 'author_id' | 'message_time'> &
  Partial<ConversationMessage>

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

export function getLiveMessages(thread: Thread): ConversationMessage[] {
  return thread.messages.filter((message) => !message.deleted)
}

export function getLastMessageTime(thread: Thread): Date {
  return thread.messages.findLast((message) => !message.deleted)?.message_time ?? thread.conversation.created_at
}

export function markSeen(participant: ConversationParticipant, message: ConversationMessage): void {
  participant.last_seen_message_id = message.id
  participant.last_seen_message_time = message.message_time
}

export function getFeedTags({ conversation }: Thread): [FeedTag, ...FeedTag[]] {
  if (conversation.type === 'announcement') return ['news', 'announcements']
  return isTimelineAddressed(conversation) ? ['news'] : ['messages']
}

/** The timelines of the hashtags in a post's text. */
export function getTaggedTimelines(data: Data, { conversation }: Thread): Timeline[] {
  const tags = isTimelineAddressed(conversation)
    ? findMentions(conversation.name ?? '', '#').map((tag) => `#${tag}`)
    : []
  return data.timelines.filter(
    ({ org_id, timeline_tag }) => org_id === conversation.org_id && tags.includes(timeline_tag),
  )
}

export function toBundle({ thread, participant }: Seat): ConversationWithRelated {
  return { conversation: thread.conversation, conversation_participant: participant, ...thread.pollOrSwap }
}

export function toFeedPost(
  data: Data,
  { thread, participant }: Seat,
  tag = getFeedTags(thread)[0],
): ParticipantFeedPost {
  const { org_id, id, type, creator_id, created_at } = thread.conversation
  const lastMessage = getLiveMessages(thread).at(-1)
  return {
    org_id,
    feed_tag: tag,
    visibility: tag === 'messages' ? 'private' : 'public',
    conversation_id: id,
    conversation_type: type,
    conversation_creator_id: creator_id,
    conversation_created_at: created_at,
    conversation_created_at_timeuuid: id,
    conversation_last_message_id: lastMessage?.id ?? null,
    conversation_last_message_time: getLastMessageTime(thread),
    conversation_last_message_timeuuid: lastMessage?.id ?? id,
    conversation_reactions: countReactions(thread),
    conversation_recent_messages: summarise(data, thread),
    participant_id: participant.participant_id,
    participant_type: 'user',
    participant_data: participant.participant_data ?? null,
    participant_read: participant.participant_read ?? false,
    participant_read_at: participant.participant_read_at ?? null,
    participant_reaction_tag: participant.participant_reaction_tag ?? null,
    archived: participant.archived ?? false,
    'seen?': thread.viewerIds.has(participant.participant_id),
    'view-count': thread.viewerIds.size,
    arch_conv_created_at: '',
    arch_conv_last_message_time: '',
    arch_vis_conv_created_at: '',
    arch_vis_conv_last_message_time: '',
    arch_read_conv_created_at: null,
    arch_read_conv_last_message_time: null,
  }
}

function countReactions(thread: Thread): ReactionCounts {
  const counts: Record<string, number> = {}
  for (const { participant_reaction_tag: tag } of thread.participants.values()) {
    if (tag) counts[tag] = (counts[tag] ?? 0) + 1
  }
  return counts
}

function summarise(data: Data, thread: Thread): RecentMessagesEntry {
  const { type, name, deleted_at_timeuuid, timeline_ids = [], media_ref = null } = thread.conversation
  const messages = getLiveMessages(thread)
  const summary = {
    ...thread.pollOrSwap.poll_conversation,
    messages: messages.slice(-2).map(toRecentMessage),
    'message-count': messages.length,
    conversation: { name, deleted_at_timeuuid, timeline_ids, media_ref },
    'tagged-timelines': getTaggedTimelines(data, thread).map(({ id, timeline_tag }) => ({ id, timeline_tag })),
  }
  return [type, summary]
}

function toRecentMessage({ id, author_id, message_time, body, media_ref }: ConversationMessage): RecentMessage {
  return { id, author_id, message_time, body: body ?? '', media_ref }
}

/** What every frame about a conversation tells one participant. */
export function toFrameBody(data: Data, seat: Seat, author: OrgUser): BodyWithRelated {
  const { org_id, participant_id, mute } = seat.participant
  return {
    notification_user_id: participant_id,
    muted: Boolean(mute?.all || mute?.message || findOrgUser(data, org_id, participant_id)?.mute.message),
    'user-notifications-updated': null,
    'feed-post': toFeedPost(data, seat),
    'feed-tags': getFeedTags(seat.thread),
    'conversation-and-related': toBundle(seat),
    'author-org-user': author,
  }
}
