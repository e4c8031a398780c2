// What the poll panel and the vote prompt read.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { PollConversation } from '../../model/conversations/poll'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** Nobody can vote in a retired poll, so it counts as completed. */
    'conversations/org-poll-conversation': (conversationId: Uuid) => PollConversation | undefined
    'conversations/participant-count': (orgId: Uuid, conversationId: Uuid) => number | undefined
    /** The id of the option that the user has voted for. */
    'poll/own-vote': (conversationId: Uuid) => Uuid | undefined
    'poll/fetch-failed?': () => boolean
    'poll/showing-results?': (conversationId: Uuid) => boolean
  }
}

defineSubscriptions({
  'conversations/org-poll-conversation': (_, id) => {
    const poll = findRecord(readOrg('pollConversations'), id)
    return poll && read('org-conversation', id)?.deleted_at_timeuuid ? { ...poll, completed: true } : poll
  },
  'conversations/participant-count': (_, _orgId, id) => readOrg('conversationParticipantCounts')?.get(id),
  // An option can be removed from a poll, and its votes then no longer count.
  'poll/own-vote': (_, id) => {
    const vote = findRecord(readOrg('pollConversationVotes')?.get(id), read('auth-user-id'))?.vote
    return read('conversations/org-poll-conversation', id)?.option_ids.find((optionId) => optionId === vote)
  },
  'poll/fetch-failed?': () => readOrg('showMessagesView')?.hasPollFailed === true,
  'poll/showing-results?': (_, id) =>
    readOrg('showMessagesView')?.poll.showResults ?? read('poll/own-vote', id) !== undefined,
})
