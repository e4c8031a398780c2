// The forms in which one participant gets to see a conversation and its messages.
import { isPresent } from '../src/core/values'
import type { ConversationWithRelated } from '../src/model/conversations/conversation'
import type { ConversationMessage, RecentMessage } from '../src/model/conversations/message'
import type { PollConversation } from '../src/model/conversations/poll'
import type { MessageReactionsSummary, ReactionCounts } from '../src/model/conversations/reaction'
import type { ParticipantFeedPost, RecentMessagesEntry } from '../src/model/feeds/feedPost'
import type { FeedTag } from '../src/model/feeds/tags'
import type { Data, Seat, Thread } from './data'
import { getLastMessageTime, getLiveMessages } from './threads'
import { getFeedTags, getTaggedTimelines } from './timelines'

/**
 * A conversation without a poll goes out as stored, with any shift swap beside it. For a poll, the
 * stored record is replaced by the counted one from findPoll.
 */
export function toBundle({ thread, participant }: Seat): ConversationWithRelated {
  const bundle = { conversation: thread.conversation, conversation_participant: participant, ...thread.pollOrSwap }
  const poll = findPoll(thread)
  if (!poll) return bundle
  // Unless the poll shows its votes, participants get only their own. The results still cover
  // everybody's votes, because findPoll counts them from the thread and not from this list.
  const votes = bundle.poll_conversation_votes?.filter(
    ({ user_id }) => poll.show_votes || user_id === participant.participant_id,
  )
  return { ...bundle, poll_conversation: poll, poll_conversation_votes: votes ?? [] }
}

/** As it stands now: with the votes counted, and completed once its time has passed. */
export function findPoll({ pollOrSwap }: Thread): PollConversation | undefined {
  const { poll_conversation: poll, poll_conversation_votes: votes = [] } = pollOrSwap
  if (!poll) return undefined
  // Goes by the options and not by the votes, so an option that nobody chose is there with 0:
  // options a and b with two votes for a give 2 and 0.
  const results = poll.option_ids.map((id) => [id, votes.filter(({ vote }) => vote === id).length])
  // Worked out anew at each call and never written back to the thread. A poll without a time is
  // completed only by its own flag.
  const isOver = isPresent(poll.poll_time) && poll.poll_time < new Date()
  return { ...poll, results: Object.fromEntries(results), completed: poll.completed || isOver }
}

/**
 * The stored message is shared by all participants, so one's own reaction goes into a copy. With
 * no entry in messageReactions the stored object itself is returned, and callers should not change
 * it.
 */
export function toMessage({ thread, participant }: Seat, message: ConversationMessage): ConversationMessage {
  const reactions = thread.messageReactions.get(message.id)
  if (!reactions) return message
  return {
    ...message,
    reactions_summary: summariseReactions(thread, message),
    participant_reaction_tag: reactions.get(participant.participant_id) ?? null,
  }
}

/**
 * Without a tag the first of the thread's feed tags is taken: 'news' for an announcement,
 * 'messages' for a chat.
 */
export function toFeedPost(
  data: Data,
  { thread, participant }: Seat,
  tag: FeedTag = getFeedTags(thread)[0],
): ParticipantFeedPost {
  const { org_id, id, type, creator_id, created_at } = thread.conversation
  // Undefined when there are no messages or all are deleted. The last message id is then null,
  // while the time falls back to the conversation's creation and the timeuuid to its id.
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

/**
 * Missing tags are skipped, and a tag appears only once somebody has used it: a, null, a, b gives
 * 2 for a and 1 for b.
 */
function countTags(tags: (string | null | undefined)[]): ReactionCounts {
  const counts: Record<string, number> = {}
  for (const tag of tags.filter(isPresent)) counts[tag] = (counts[tag] ?? 0) + 1
  return counts
}

/**
 * Reactions to the conversation itself, of which each participant has at most one. Those to a
 * message are counted in summariseReactions.
 */
export function countReactions({ participants }: Thread): ReactionCounts {
  return countTags([...participants.values()].map((participant) => participant.participant_reaction_tag))
}

/**
 * Takes the tags from the thread, not from the message, so a message without reactions gives empty
 * counts.
 */
export function summariseReactions(thread: Thread, message: ConversationMessage): MessageReactionsSummary {
  const { org_id, conversation_id, id } = message
  const reactions = countTags([...(thread.messageReactions.get(id)?.values() ?? [])])
  return { org_id, conversation_id, message_id: id, reactions }
}

/**
 * Gives a pair, the conversation's type and then the summary. It depends on the thread alone, so
 * it is the same for every participant.
 */
function summarise(data: Data, thread: Thread): RecentMessagesEntry {
  const { type, name, deleted_at_timeuuid, timeline_ids = [], media_ref = null } = thread.conversation
  const messages = getLiveMessages(thread)
  // The poll's fields come first, so the named ones below win if a key occurs in both; without a
  // poll nothing is added. Of five live messages, the fourth and fifth are shown, oldest first,
  // with a count of 5.
  const summary = {
    ...findPoll(thread),
    messages: messages.slice(-2).map(toRecentMessage),
    'message-count': messages.length,
    conversation: { name, deleted_at_timeuuid, timeline_ids, media_ref },
    'tagged-timelines': getTaggedTimelines(data, thread).map(({ id, timeline_tag }) => ({ id, timeline_tag })),
  }
  return [type, summary]
}

/**
 * A preview always has text: a null body, as with a picture alone, becomes an empty string.
 */
function toRecentMessage({ id, author_id, message_time, body, media_ref }: ConversationMessage): RecentMessage {
  return { id, author_id, message_time, body: body ?? '', media_ref }
}
