/*
 * These tests run the mention search as a story: events go in, the API calls they cause are taken
 * out, and each call is answered or failed by hand. Results are read through the same subscription
 * that the list uses, so event handlers and subscription are checked together. Because a call is
 * held until the test settles it, answers can arrive late or out of order.
 */
import { expect, test } from 'vitest'
import { anId, annId, anOrgUser, aParticipant, benId, chatId, orgId } from '../../../test/support/records'
import { notFound, type Story, startStory } from '../../../test/support/story'
import { onEffect } from '../../core/events'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import { getOrgUserDenorm } from '../../model/people/denorm'

function search(story: Story, searchString: string) {
  const scope = { entity: 'conversation', orgId, conversationId: chatId } as const
  story.send('mention-suggestions/search-for-suggestions', {
    scope,
    prefix: '@',
    searchString,
    sourceStringRange: [0, 3],
  })
  return story.take('get-conversation-participants')
}

const getMentions = () => read('mention-suggestions/suggestions')?.offers?.map(({ mention }) => mention)
/**
 * The person's names travel inside the participant record, so an answer can name people the store
 * has not met.
 */
const seat = (participant_id: string, names = {}) =>
  aParticipant({ participant_id, org_user_denorm: getOrgUserDenorm(anOrgUser(names)) })

test('only the newest search counts, and the user is not offered', () => {
  const story = startStory()
  const [older, failing, newest] = [search(story, 'a'), search(story, 'an'), search(story, 'ann')]
  older.answer([seat(benId)])
  failing.fail()
  // Neither request id is the current one any longer, so the answer and the failure are both
  // dropped. The suggestions stay null, which reads as undefined here.
  expect([getMentions(), getState().warnings]).toEqual([undefined, null])
  newest.answer([seat(annId)])
  expect(getMentions()).toEqual([])
})

test('a search that fails, is refused or finds nobody is over, and only a failure is told', () => {
  const story = startStory()
  search(story, 'x').answer([])
  expect(getMentions()).toEqual([])
  // A refusal ends the search with an empty list, as a failure does, but raises no warning.
  search(story, 'y').fail(notFound)
  expect([getMentions(), getState().warnings]).toEqual([[], null])
  search(story, 'z').fail()
  expect([getMentions(), getState().warnings?.length]).toEqual([[], 1])
})

test('of a crowd, the first 50 are offered, and none of them is fetched again', () => {
  const story = startStory()
  const asked: unknown[] = []
  onEffect('fetchStale', ({ orgUsers = [] }) => asked.push(...orgUsers))
  const crowd = Array.from({ length: 1600 }, (_, i) => seat(anId(i + 1), { name: `Kim ${i}` }))
  const call = search(story, 'k')
  expect(call.params.limit).toBe(50)
  // A service may answer with everybody all the same.
  call.answer(crowd)
  // The handler cuts the answer to the limit. Nobody is fetched because each record already has a
  // name.
  expect([getMentions()?.length, asked]).toEqual([50, []])
})

test('the next 50 follow on demand, however many share a name, and a failure leaves the first ones', () => {
  const story = startStory()
  const kims = Array.from({ length: 70 }, (_, i) => seat(anId(i + 1), { name: 'Kim', username: null }))
  search(story, 'Kim').answer(kims.slice(0, 50))
  const getOffered = () => [getMentions()?.length, read('mention-suggestions/suggestions')?.more]
  expect(getOffered()).toEqual([50, 'offered'])

  story.send('mention-suggestions/show-more')
  expect(getOffered()).toEqual([50, 'awaited'])
  story.take('get-conversation-participants').fail()
  // The failed request had raised the limit to 100. It falls back to the 50 shown, and 50 >= 50
  // offers more again.
  expect(getOffered()).toEqual([50, 'offered'])

  story.send('mention-suggestions/show-more')
  const call = story.take('get-conversation-participants')
  expect(call.params.limit).toBe(100)
  call.answer(kims)
  // 70 people are fewer than the limit of 100, so nothing more is offered.
  expect(getOffered()).toEqual([70, undefined])
})

test('each offered stranger can be mentioned at once, even one who shares a name, and both keep their mention', () => {
  const story = startStory()
  const kim = { name: 'Kim Lee', username: null }
  const receive = (id: string, fields = {}) =>
    story.send('rx-org-users-in-org', orgId, [anOrgUser({ user_id: id, ...kim, ...fields })])
  // An inactive namesake is known before the search.
  receive(anId(3), { active: false })
  search(story, 'k').answer([seat(anId(1), kim), seat(anId(2), kim)])
  story.send('messages/assoc-edit-message', orgId, chatId, { body: getMentions()?.join(' ') ?? '' })
  expect(getMentions()).toContain('@Kim_Lee')
  // All three records arrive again after the draft is written, and the name in it must still lead
  // to the person it was offered for.
  for (const id of [anId(1), anId(2), anId(3)]) receive(id, { active: id !== anId(3) })
  story.send('messages/submit-form', orgId, chatId)
  expect(story.take('send-message').params.message.body).toBe(`@${anId(1)} @${anId(2)}`)
})
