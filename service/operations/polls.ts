// The poll of a poll conversation: setting its options, and voting.
import { randomUUID } from 'node:crypto'
import type { Poll } from '../../src/model/api/groupConversations'
import type { Conversation } from '../../src/model/conversations/conversation'
import type { PollInput } from '../../src/model/conversations/poll'
import { uuid } from '../../src/model/schema'
import { broadcast } from '../broadcast'
import type { Thread } from '../data'
import { refuse } from '../http'
import { inConversation } from '../routing'
import { requireLive } from '../threads'
import { findPoll } from '../views'

type Related = Thread['pollOrSwap']
type Ids = Pick<Conversation, 'org_id' | 'id'>

/** The votes for an option that is gone go with it. */
export function withPoll(former: Related, { org_id, id }: Ids, poll: PollInput): Related {
  if (poll.option_ids.length === 0) refuse(400, 'A poll needs options')
  return {
    poll_conversation: { ...poll, org_id, conversation_id: id },
    poll_conversation_votes: former.poll_conversation_votes?.filter(({ vote }) => poll.option_ids.includes(vote)) ?? [],
  }
}

type Edit = { [Key in keyof Poll]?: Poll[Key] | undefined }

/** From the form in which the poll editor sends a poll. A list of options replaces the old one, deadline and all. */
export function withEditedPoll(former: Related, ids: Ids, { options, deadline }: Edit): Related {
  const poll = former.poll_conversation
  if (poll && !options) return withPoll(former, ids, { ...poll, poll_time: deadline ?? poll.poll_time })
  const identified = (options ?? []).map((option) => ({ ...option, id: option.id ?? randomUUID() }))
  return withPoll(former, ids, {
    poll_type: 'poll',
    poll_time: deadline ?? null,
    show_votes: poll?.show_votes ?? true,
    completed: poll?.completed ?? false,
    option_ids: identified.map(({ id }) => id),
    option_descriptions: Object.fromEntries(identified.map(({ id, name }) => [id, name])),
    option_pic_urls: Object.fromEntries(identified.map(({ id, image }) => [id, image?.path ?? null])),
    results: {},
  })
}

export const pollRoutes = inConversation({
  'POST poll/vote'(call) {
    const { thread, me } = call
    const { org_id, conversation_id, option_ids, completed } = findPoll(thread) ?? refuse(400, 'Not a poll')
    const optionId = call.body(uuid)
    requireLive(thread)
    if (completed) refuse(400, 'The poll is closed')
    if (!option_ids.includes(optionId)) refuse(404, 'No such option')
    const vote = {
      org_id,
      conversation_id,
      user_id: me,
      vote: optionId,
      vote_timeuuid: randomUUID(),
      vote_timestamp: new Date(),
    }
    const ofOthers = thread.pollOrSwap.poll_conversation_votes?.filter(({ user_id }) => user_id !== me) ?? []
    thread.pollOrSwap.poll_conversation_votes = [...ofOthers, vote]
    broadcast(call, thread, { toggle: 'vote' }, (body) => ['vote', body])
    return vote
  },
})
