import { expect, test } from 'vitest'
import { aMessageFrame, nth } from '../../../test/support/chat'
import { aFeedPost, anId, orgId } from '../../../test/support/records'
import { type Story, startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'

const post = (n: number, minute: number) =>
  aFeedPost({ conversation_id: anId(n), conversation_last_message_time: new Date(minute * 60_000) })
const getResults = () => read('winlist/data', ['conversation-search', orgId]).showing.map(({ id }) => id)
const type = (story: Story, text: string) => story.send('conversations/debounced-conversation-search', orgId, text)

function search(story: Story, text: string) {
  type(story, text)
  story.wait(250)
  return story.take('debounced-user-newsfeed')
}

test('a search waits for a pause, pages with its text, and ignores the reply to an earlier one', () => {
  const story = startStory()
  const earlier = search(story, 'a')
  type(story, 'ab')
  story.wait(249)
  search(story, 'abc').answer({ posts: [post(1, 20)] })
  earlier.answer({ posts: [post(2, 30)] })
  expect(getResults()).toEqual([anId(1)])

  story.send('winlist/fetch', ['conversation-search', orgId], { point: 'end' })
  expect(story.take('debounced-user-newsfeed').params.query).toEqual({
    q: 'abc',
    before: '1970-01-01T00:20:00.000+00:00',
    archived: 'both',
    sort: 'last-message-time',
  })
})

test('the live stream moves rows that were found, and adds no others', () => {
  const story = startStory()
  search(story, 'crew').answer({ posts: [post(1, 20), post(2, 10)] })
  story.send('rx-stream-frame', aMessageFrame(nth(1), { 'feed-post': post(2, 30) }))
  story.send('rx-stream-frame', aMessageFrame(nth(2), { 'feed-post': post(3, 40) }))
  expect(getResults()).toEqual([anId(2), anId(1)])
})

test('the tab ends a search, also one that still waits for its pause; blank text is no search', () => {
  const story = startStory()
  search(story, 'crew').answer({ posts: [] })
  type(story, 'crews')
  story.send('conversations/switch-view')
  story.wait(250)
  expect(read('conversations/tab-name')).toBe('Tolks')

  type(story, '  ')
  story.wait(250)
  story.send('conversations/switch-view')
  expect(read('conversations/tab-name')).toBe('Archive')
})
