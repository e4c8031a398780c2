import { expect, test } from 'vitest'
import { range } from '../../../test/support/chat'
import { chatId, orgId } from '../../../test/support/records'
import { type Story, startStory } from '../../../test/support/story'
import { provideInput } from '../../core/events'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'

const getShownIds = () => read('winlist/data', ['gifs']).showing.map(({ id }) => id)

function aPage(name: string, from: number, to: number, total_count: number) {
  const data = range(from, to).map((n) => ({ id: `${name}${n}` }))
  return { format: 'gif', data, pagination: { total_count, count: data.length, offset: from - 1 } }
}

function startSearch(windowWidth = 600): Story {
  provideInput('windowWidth', () => windowWidth)
  const story = startStory()
  story.send('giphy/show-search', ['message-draft', orgId, chatId])
  return story
}

function type({ send, wait }: Story, text: string) {
  send('giphy/text-typed', text)
  wait(300)
}

test('pages follow each other to the total, and a first page asks from offset 0 and replaces the rows', () => {
  const story = startSearch()
  const offsets = (['init', 'end', 'init'] as const).map((point) => {
    story.send('winlist/fetch', ['gifs'], { point })
    const call = story.take('trending-gifs')
    call.answer(point === 'end' ? aPage('a', 11, 12, 12) : aPage('a', 1, 10, 12))
    // Nothing lies above the first GIF, or below the last one.
    story.send('winlist/fetch', ['gifs'], { point: point === 'end' ? 'end' : 'start' })
    return call.params.offset
  })
  expect(offsets).toEqual([0, 10, 0])

  type(story, 'cats')
  const search = story.take('search-for-gifs')
  search.answer(aPage('cat', 1, 2, 2))
  expect([search.params, getShownIds()]).toEqual([{ q: 'cats', offset: 0, limit: 10 }, ['cat1', 'cat2']])
})

test('a wide window takes bigger pages', () => {
  const story = startSearch(601)
  story.send('winlist/fetch', ['gifs'], { point: 'init' })
  expect(story.take('trending-gifs').params).toEqual({ offset: 0, limit: 25 })
})

test('only a pause after three letters searches, an older reply is dropped, and blanks are no query', () => {
  const story = startSearch()
  type(story, 'ca')
  expect(read('giphy/zero-search-results?')).toBe(false)
  story.send('giphy/text-typed', 'cat')
  type(story, 'cats')
  const older = story.take('search-for-gifs')
  expect(older.params.q).toBe('cats')

  type(story, '   ')
  story.take('trending-gifs').answer(aPage('a', 1, 1, 1))
  older.answer(aPage('cat', 1, 0, 0))
  expect([getShownIds(), read('giphy/zero-search-results?')]).toEqual([['a1'], false])
})

test('a text that was still waiting when the search closed asks for nothing', () => {
  const story = startSearch()
  story.send('giphy/text-typed', 'cats')
  story.send('giphy/close-search')
  story.wait(300)
  expect(getState().giphySearch.query).toBeNull()
})
