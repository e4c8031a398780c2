// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { aConversation, anId, annId, chatId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'
import type { PollConversation } from '../../model/conversations/poll'
import { PollPanel } from './PollPanel'

const yes = anId(1)
const poll = {
  org_id: orgId,
  conversation_id: chatId,
  poll_type: 'poll',
  poll_time: new Date('2099-01-01T18:00Z'),
  show_votes: true,
  completed: false,
  option_ids: [yes],
  option_descriptions: { [yes]: 'Yes' },
  option_pic_urls: {},
  results: { [yes]: 3 },
}

test.each([
  ['of which somebody has left after voting', null, 'Register your vote below', 'See results →3 votes'],
  ['that was retired', anId(9), 'This poll has been retired', '3 votes, ended'],
])('a poll %s', async (_, deleted_at_timeuuid, prompt, footer) => {
  const story = startStory()
  const conversation = aConversation({ type: 'poll', creator_id: null, deleted_at_timeuuid })
  story.send('poll/push-results-view', orgId, chatId)
  story.take('find-conversation-participant-count').answer(2)
  story.take('get-conversations-in-org').answer([{ conversation, poll_conversation: poll }])
  const shown = read('conversations/org-poll-conversation', chatId) as PollConversation
  const page = await drawView(<PollPanel conversation={conversation} poll={shown} />)
  const getText = (part: string) => page.querySelector(part)?.textContent
  expect([getText('.poll-prompt'), getText('.poll-footer')]).toEqual([expect.stringContaining(prompt), footer])
})

test('an option with a picture alone has a name for everybody who votes for it', async () => {
  const story = startStory()
  const conversation = aConversation({ type: 'poll', creator_id: null })
  const pictures = { ...poll, option_descriptions: {}, option_pic_urls: { [yes]: '/yes.png' } }
  const vote = { org_id: orgId, conversation_id: chatId, user_id: annId, vote: yes }
  const poll_conversation_votes = [{ ...vote, vote_timeuuid: null, vote_timestamp: null }]
  story.send('rx-conversations-in-org', orgId, [{ conversation, poll_conversation: pictures, poll_conversation_votes }])
  const page = await drawView(<PollPanel conversation={conversation} poll={pictures as PollConversation} />)
  expect(page.textContent).toContain('You voted for: Option 1')
  expect(page.innerHTML).not.toContain('undefined')
})
