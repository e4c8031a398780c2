import { expect, test } from 'vitest'
import { aMessageFrame, nth } from '../../../test/support/chat'
import { aConversation, aFeedPost, anId, annId, aParticipant, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'
import { findNeededFetch } from '../../state/windowList/fetching'

const post = (n: number, minute: number, archived = false) =>
  aFeedPost({ conversation_id: anId(n), conversation_last_message_time: new Date(minute * 60_000), archived })
const getIds = (archived: boolean) =>
  read('winlist/data', ['conversations', orgId, archived]).showing.map(({ id }) => id)

function startWithList() {
  const story = startStory()
  story.send('conversations/update-recent-conversations', orgId, { archived: false, point: 'init' })
  story.take('user-newsfeed').answer({ posts: [post(1, 30), post(2, 20), post(3, 10)] })
  return story
}

test('the list continues from the time of its oldest row', () => {
  const story = startWithList()
  story.send('winlist/fetch', ['conversations', orgId, false], { point: 'end' })
  expect(story.take('user-newsfeed').params.query).toEqual({
    before: '1970-01-01T00:10:00.000+00:00',
    archived: 'no',
    sort: 'last-message-time',
  })
})

test('a live message moves its conversation to the top of the list that it belongs to, and counts', () => {
  const story = startWithList()
  const count = {
    notification_user_id: annId,
    org_id: orgId,
    object_id: anId(3),
    object_type: 'conversation',
    notification_count: 2,
  }
  const throttled = { ...count, object_type: 'conversation-throttled', notification_count: 1 }
  story.send(
    'rx-stream-frame',
    aMessageFrame(nth(1), { 'feed-post': post(3, 40), 'user-notifications-updated': [count, throttled] }),
  )
  story.send('rx-stream-frame', aMessageFrame(nth(2), { 'feed-post': post(2, 50, true) }))
  expect([getIds(false), getIds(true)]).toEqual([[anId(3), anId(1)], [anId(2)]])
  expect([
    read('conversations/conversation-notification-count', anId(3)),
    read('org-other-conv-notifications', anId(3)),
  ]).toEqual([3, 0])

  story.send('clear-auth-user-notification-count', orgId, 'conversation', anId(3))
  expect(read('app-badge-count')).toBe(0)
  story.take('clear-auth-user-notification-count')
})

test('fetched counts do not undo what changed while they were on their way', () => {
  const story = startStory()
  const count = (n: number, notification_count: number) =>
    ({ user_id: annId, org_id: orgId, object_id: anId(n), object_type: 'conversation', notification_count }) as const
  const update = (n: number, value: number) =>
    story.send('user-notifications-updated', [{ ...count(n, value), notification_user_id: annId }])
  update(1, 4)
  update(2, 4)
  story.send('get-auth-user-notification-counts')
  story.send('clear-auth-user-notification-count', orgId, 'conversation', anId(1))
  story.take('clear-auth-user-notification-count')
  update(3, 5)
  story.take('get-auth-user-notification-counts').answer([count(1, 4), count(2, 7), count(3, 4)])
  expect([1, 2, 3].map((n) => read('conversations/conversation-notification-count', anId(n)))).toEqual([0, 7, 5])
})

test('the tab leads back to the list, and from there to the archive', () => {
  const story = startStory()
  story.send('push-view', 'conversation-show-messages-view')
  const names = [1, 2, 3].map(() => {
    story.send('conversations/switch-view')
    return read('tab-bar-items').find(({ id }) => id === 'conversations')?.name
  })
  expect([read('view-stack').length, names]).toEqual([1, ['Tolks', 'Archive', 'Tolks']])
})

test('the re-check moves what was archived elsewhere and drops what the user has left, but keeps later changes', () => {
  const story = startWithList()
  const own = (n: number, archived: boolean) => aParticipant({ conversation_id: anId(n), archived })
  story.send('dedup-conversation-participants', orgId)
  story.send('rx-stream-frame', aMessageFrame(nth(1), { 'feed-post': post(4, 40) }))
  story.send('rx-conversation-participant', orgId, anId(3), own(3, false))
  story.take('get-participants-for-conversation-ids').answer([own(1, true), own(3, true)])
  expect([getIds(false), getIds(true)]).toEqual([[anId(4), anId(3)], [anId(1)]])
})

test('the re-check drops no conversation whose participant record may be one that could not be read', () => {
  const story = startWithList()
  const before = getIds(false)
  story.send('dedup-conversation-participants', orgId)
  story.take('get-participants-for-conversation-ids').answer(Object.assign([], { dropped: 1 }))
  expect(getIds(false)).toEqual(before)
})

test("the frames of another org's lists change nothing here but have the participant records fetched again, once", () => {
  const story = startWithList()
  for (const n of [1, 2]) {
    const feedPost = aFeedPost({ org_id: anId(900), conversation_id: anId(n) })
    story.send(
      'conversations/rx-recent-conversations',
      anId(900),
      { archived: false, stream: true },
      { posts: [feedPost] },
    )
  }
  story.wait(1000)
  expect(story.take('get-participants-for-conversation-ids').params).toEqual({
    orgId,
    conversationIds: [1, 2, 3].map(anId),
  })
})

test('a conversation that was brought back without a reply is fetched again when a late frame has hidden it', () => {
  const story = startWithList()
  const list = ['conversations', orgId, false] as const
  const bundle = (archived: boolean) => ({
    conversation: aConversation({ id: anId(4) }),
    conversation_participant: aParticipant({ conversation_id: anId(4), archived }),
  })
  story.send('rx-conversations-in-org', orgId, [bundle(true)])
  story.send('conversations/toggle-archive-tolk', anId(4))
  story.take('get-conversation-participant').answer(bundle(true).conversation_participant)
  story.take('upsert-conversation-participant').fail()
  const doubted = story.take('get-conversations-in-org')
  story.send('winlist/fetch', list, { point: 'init' })
  story.send('rx-stream-frame', aMessageFrame(nth(1), { 'feed-post': post(4, 40, true) }))
  story.take('user-newsfeed').answer({ posts: [post(4, 40), post(1, 30)] })

  doubted.answer([bundle(false)])
  expect(findNeededFetch(read('winlist/data', list), [])).toEqual({ point: 'init' })
})
