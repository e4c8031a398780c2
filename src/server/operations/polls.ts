// Voting in a poll.
import { PollConversationVoteSchema } from '../../model/conversations/poll'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { one } from '../replies'
import { request } from '../transport'
import { belowConversation, type InConversation } from './params'

export const pollOperations = {
  'upsert-poll-conversation-vote': ({ optionId, ...poll }: InConversation & { optionId: Uuid }) =>
    request('POST', belowConversation(poll, path`poll/vote`), { body: optionId }).then(one(PollConversationVoteSchema)),
}
