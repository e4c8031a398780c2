import { expect, test } from 'vitest'
import { aMessageFrame, chat, getShownBodies, nth, openChat, startInChat } from '../../../test/support/chat'
import { chatId, orgId } from '../../../test/support/records'
import { type Story, startStory } from '../../../test/support/story'
import { Dict } from '../../core/dict'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import { getStaleIds } from '../../state/cache'
import { findSelectedOrgState } from '../../state/org/orgState'
import { findNeededFetch } from '../../state/windowList/fetching'

const messages = ['messages', ...chat] as const
const unreadable = aMessageFrame(nth(2), { 'author-org-user': null })
const needsPage = () => findNeededFetch(read('winlist/data', messages), []) !== undefined

/** As a list on screen does. */
function fetchPage({ send, take }: Story) {
  send('winlist/fetch', messages, { point: 'init' })
  return take('get-messages-in-conversation')
}

/** For a minute, an unreadable frame comes every second. */
function playMinute({ send, wait }: Story, look: () => void) {
  for (let second = 0; second < 60; second++) {
    send('rx-stream-frame', unreadable)
    wait(1000)
    look()
  }
}

test('a message whose frame cannot be read appears a second later, also among others', () => {
  const story = startInChat([nth(1)])
  story.send('rx-stream-frame', unreadable, aMessageFrame(nth(3)))
  expect([getShownBodies(), needsPage()]).toEqual(['1 3', false])
  story.wait(1000)
  story.take('get-auth-user-notification-counts').answer([])
  fetchPage(story).answer([nth(3), nth(2), nth(1)])
  expect([getShownBodies(), needsPage()]).toEqual(['1 2 3', false])
})

test('the records of the rows count as old as soon as their list is fetched again', () => {
  const { send, take, wait } = startInChat([nth(1)])
  const getStale = () =>
    getStaleIds(findSelectedOrgState(getState())?.conversations ?? Dict.empty(), [chatId], new Date())
  expect(getStale()).toEqual([])
  send('rx-stream-frame', unreadable)
  wait(1000)
  expect(getStale()).toEqual([chatId])
  take('get-auth-user-notification-counts').answer([])
})

test('while all frames are unreadable, a list is fetched again every twenty seconds, and a slow page still shows', () => {
  const story = startStory()
  const slow = openChat(story)
  playMinute(story, () => {})
  slow.answer([nth(1)])
  expect(getShownBodies()).toBe('1')
  let pages = 0
  playMinute(story, () => {
    if (!needsPage()) return
    fetchPage(story).answer([nth(1)])
    pages++
  })
  expect(pages).toBe(3)
  for (let n = 0; n < 6; n++) story.take('get-auth-user-notification-counts').answer([])
})

test('a list that fails is not asked for sooner because of unreadable frames', () => {
  const story = startStory()
  openChat(story).fail()
  const failedAt: number[] = []
  let second = 0
  playMinute(story, () => {
    second++
    if (!needsPage()) return
    fetchPage(story).fail()
    failedAt.push(second)
  })
  expect(failedAt).toEqual([1, 3, 7, 15, 31])
  for (let n = 0; n < 3; n++) story.take('get-auth-user-notification-counts').fail()
})

test('while only the counts fail, they alone are asked for again', () => {
  const story = startInChat([nth(1)])
  story.send('rx-stream-frame', unreadable)
  story.wait(1000)
  fetchPage(story).answer([nth(2), nth(1)])
  for (let failures = 0; failures < 3; failures++) {
    story.take('get-auth-user-notification-counts').fail()
    story.wait(30_000)
    expect(needsPage()).toBe(false)
  }
  story.take('get-auth-user-notification-counts').answer([])
})

test.each([
  ['of a kind that nobody knows', ['weather', {}]],
  ['about somebody who types', ['conversation-activity', { org_id: orgId }]],
])('nothing is asked after an unreadable frame %s', (_, frame) => {
  const story = startInChat([nth(1)])
  story.send('rx-stream-frame', frame)
  story.wait(1000)
  expect(needsPage()).toBe(false)
})
