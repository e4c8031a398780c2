// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { expect, test, vi } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { aPost, aPostFrame, startWithNews } from '../../../test/support/news'
import { aConversation, anId, orgId } from '../../../test/support/records'
import { showFrame } from '../../core/subscriptions'
import { NewsPage } from './FeedPages'

// Every render of a row renders its author, who stands in for the row here by the minute of the post.
const rendered = vi.hoisted((): number[] => [])
vi.mock('../../widgets/timelines/PostAuthor', () => ({
  PostAuthor({ time }: { time: Date }) {
    rendered.push(time.getTime() / 60_000)
    return null
  },
}))

test('a reaction or an arriving post renders that row and no other', async () => {
  const story = startWithNews([aPost(3), aPost(2), aPost(1)])
  await drawView(<NewsPage />)
  expect(rendered.splice(0)).toEqual([3, 2, 1])

  for (const [n, post] of [
    [2, aPost(2, { conversation_reactions: { clap: 1 } })],
    [4, aPost(4)],
  ] as const) {
    story.send('rx-stream-frame', aPostFrame(post))
    await act(async () => showFrame())
    expect(new Set(rendered.splice(0))).toEqual(new Set([n]))
  }
})

test('a post that comes without its text shows the one of its record', async () => {
  const story = startWithNews([{ ...aPost(1), conversation_recent_messages: ['news-post', { messages: [] }] }])
  const conversation = aConversation({ id: anId(1), type: 'news-post', name: 'Open on Sunday' })
  story.send('rx-conversations-in-org', orgId, [{ conversation }])
  const page = await drawView(<NewsPage />)
  expect(page.querySelector('.newspost-text')?.textContent).toBe('Open on Sunday')
})
