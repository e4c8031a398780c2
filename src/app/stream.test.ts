import { expect, test } from 'vitest'
import { aMessageFrame, getShownBodies, nth, startInChat } from '../../test/support/chat'
import { aConversation, aFeedPost, anId, annId, chatId, orgId } from '../../test/support/records'
import { getState } from '../core/store'
import { read } from '../core/subscriptions'
import { getBadgeCount } from '../state/unreadCounts'
import { findList } from '../state/windowList/addresses'
import { findNeededFetch } from '../state/windowList/fetching'

const count = (n: number, notification_count: number) => {
  const object = { org_id: orgId, object_type: 'conversation', object_id: anId(n) }
  return { 'user-notifications-updated': [{ ...object, notification_user_id: annId, notification_count }] }
}

const frames = [
  aMessageFrame(nth(1), { 'feed-post': aFeedPost(), ...count(1, 1) }),
  aMessageFrame(nth(2), count(2, 5)),
  aMessageFrame(nth(1, { body: 'edited' }), count(3, 10)),
  aMessageFrame(nth(2, { deleted: true })),
  // A count below zero says the same as none.
  aMessageFrame(nth(3), count(1, -1)),
]

test.each([
  ['in a burst', [frames]],
  ['one by one', frames.map((frame) => [frame])],
])('messages, edits and deletions that come %s leave the same chat, list and badge', (_, deliveries) => {
  const story = startInChat([])
  for (const delivery of deliveries) story.send('rx-stream-frame', ...delivery)
  const listed = read('winlist/data', ['conversations', orgId, false]).showing.map(({ id }) => id)
  expect([getShownBodies(), listed, getBadgeCount(getState().userNotifications)]).toEqual(['edited 3', [chatId], 15])
})

test.each([
  ['the row for the lists', ['conversations', orgId, false], {}],
  ['the message', ['messages', orgId, chatId], { 'feed-post': aFeedPost(), 'conversation-message': undefined }],
] as const)('a frame that does not bring %s has the list fetched again', (_, address, fields) => {
  const story = startInChat([nth(1)])
  story.send('conversations/update-recent-conversations', orgId, { archived: false, point: 'init' })
  story.take('user-newsfeed').answer({ posts: [aFeedPost()] })
  story.send('rx-stream-frame', aMessageFrame(nth(2), fields))
  const list = findList(getState(), address)
  expect(list && findNeededFetch(list, [])).toMatchObject({ point: 'init' })
})

test('a conversation that is retired while it is on screen says so, and its messages are asked for again', () => {
  const story = startInChat([nth(1)])
  const body = { notification_user_id: annId, muted: false, 'user-notifications-updated': null, org_id: orgId }
  story.send('rx-stream-frame', ['conversation-deleted', { ...body, 'deleted-conversation-id': chatId }])
  story.take('get-conversations-in-org').answer([{ conversation: aConversation({ deleted_at_timeuuid: anId(9) }) }])
  const outdated = findList(getState(), ['messages', orgId, chatId])?.outdated
  expect([read('messages/closed?', chatId), outdated]).toEqual([true, true])
})
