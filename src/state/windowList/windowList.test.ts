import { describe, expect, test } from 'vitest'
import { type FetchOptions, type Reply, startFetch, takeReply } from './fetching'
import { mergeLive, prependEntries, removeEntries, updateEntries } from './merging'
import { defaultReverseWindowList, defaultWindowList, findStreamBounds, toEntry, type WindowList } from './windowList'

type List = WindowList<string>

/** "a1 b2*" is two entries with the ids a and b and the sort keys 1 and 2; b is another copy. "!" marks a skippable one. */
const entries = (text: string) =>
  (text.match(/\S+/g) ?? []).map((word) => ({
    ...toEntry(word.charAt(0), Number.parseInt(word.slice(1), 10), word),
    skip: word.endsWith('!'),
  }))
const print = (list: List) => list.showing.map(({ item }) => item).join(' ')
const chat = (text: string): List => ({ ...defaultWindowList, initialised: true, showing: entries(text) })
const feed = (text: string): List => ({ ...defaultReverseWindowList, initialised: true, showing: entries(text) })
const getRules = (list: List) => ({ home: list.sortDir === 'reverse' ? 'start' : 'end' }) as const

const begin = (list: List, options: FetchOptions) => startFetch(list, options, list.fetchNumber + 1) ?? list
const answer = (list: List, page: string, more: Partial<Reply<string>> = {}) =>
  takeReply(list, { fetchNumber: list.fetchNumber, entries: entries(page), ...more }, getRules(list))
const live = (list: List, text: string) => mergeLive(list, entries(text), getRules(list))

describe('a page', () => {
  test.each([
    ['at the start goes before equal keys', chat('c2 d3'), 'start', 'a1 b2', 'a1 b2 c2 d3'],
    ['at the end goes after equal keys, and moves a row by its new key', chat('a1 b2'), 'end', 'c2 a4', 'b2 c2 a4'],
    ['is sorted downwards in a reverse list', feed('d4'), 'end', 'a1 c3 b2', 'd4 c3 b2 a1'],
    ['at init wins over the shown copy and keeps what is older', chat('a1 b2 c3'), 'init', 'b2* c3 d4', 'a1 b2* c3 d4'],
    ['at init removes what it should contain but does not', chat('a1 b2 c3 d4 e5'), 'init', 'b2 d4', 'a1 b2 d4'],
    ['at init replaces rows that it does not meet', chat('a1 b2'), 'init', 'e5 f6', 'e5 f6'],
    [
      'at init does not take a newer shared row as proof that nothing is missing',
      chat('a1 b2 f6'),
      'init',
      'e5 f6',
      'e5 f6',
    ],
    ['at init does not take a row that moved as such proof', feed('c3 b2 a1'), 'init', 'f9 a8', 'f9 a8'],
    [
      'at init keeps the later pages of a reverse list, and skippable rows',
      feed('x5! c3 b2 a1'),
      'init',
      'd4 c3',
      'x5! d4 c3 b2 a1',
    ],
    ['at init that is empty leaves nothing', chat('a1'), 'init', '', ''],
    ['that replaces leaves nothing else', chat('a1 b2 x3!'), 'replace', 'b2 c3', 'b2 c3'],
  ] as const)('%s', (_, list, point, page, expected) => {
    expect(print(answer(begin(list, { point }), page))).toBe(expected)
  })

  test('that is all there is removes older rows too', () => {
    expect(print(answer(begin(chat('a1 b2'), { point: 'init' }), 'b2', { isAll: true }))).toBe('b2')
  })

  test.each([
    ['keeps a row that was edited', (list: List) => live(list, 'b2*'), 'a1 b2', 'a1 b2*'],
    ['keeps a row that was changed here', (list: List) => updateEntries(list, entries('b2*')), 'a1 b2', 'a1 b2*'],
    ['does not bring a deleted row back', (list: List) => removeEntries(list, ['b', 'c']), 'a1 b2 c3', 'a1'],
    ['keeps no row beyond the far edge that was edited', (list: List) => live(list, 'x0*'), 'a1 b2', 'a1 b2'],
    ['keeps what arrived, but no old row behind a hole', (list: List) => live(list, 'a1* g7'), 'e5 f6', 'e5 f6 g7'],
  ])('that was on its way %s meanwhile', (_, change, page, expected) => {
    expect(print(answer(change(begin(chat('a1 b2'), { point: 'init' })), page))).toBe(expected)
  })

  test('that is equal changes no object', () => {
    const list = { ...defaultWindowList, showing: [toEntry('a', 1, { body: 'same' })] }
    const fetching = startFetch(list, { point: 'init' }, 1) ?? list
    expect(
      takeReply(fetching, { fetchNumber: 1, entries: [toEntry('a', 1, { body: 'same' })] }, { home: 'end' }).showing,
    ).toBe(list.showing)
  })
})

describe('a fetch', () => {
  test.each([
    [
      'continues from the last row that is not skippable',
      chat('a1 b2 x3!'),
      { point: 'end' },
      { point: 'end', filt: null, from: [2, 'b'] },
    ],
    [
      'has nothing to continue from among skippable rows',
      chat('x3!'),
      { point: 'start' },
      { point: 'start', filt: null, from: [null, null] },
    ],
    ['at the edge of an empty list is a first page', chat(''), { point: 'end' }, { point: 'init', filt: null }],
    [
      'with a filter starts over',
      chat('a1'),
      { point: 'replace', filt: 'x', anchor: 'B' },
      { point: 'replace', filt: 'x', anchor: 'B' },
    ],
    ['is not made past a known edge', { ...chat('a1'), atStart: true }, { point: 'start' }, undefined],
    ['is not made while another is in flight', begin(chat('a1'), { point: 'end' }), { point: 'init' }, undefined],
  ] as const)('%s', (_, list, options, query) => {
    expect(startFetch(list, options, 9)?.query).toEqual(query)
  })

  test('that was superseded is ignored when its reply comes', () => {
    const first = begin(chat('b2'), { point: 'start' })
    const second = begin(first, { point: 'init', supersede: true })
    expect(answer(second, 'a1', { fetchNumber: first.fetchNumber })).toBe(second)
    expect(answer(second, 'b2 c3')).toMatchObject({ initialised: true, inFlight: false, query: null })
  })

  test('is not needed for a reply to replace', () => {
    expect(print(takeReply(chat('a1'), { entries: entries('c3') }, { home: 'end' }))).toBe('c3')
  })
})

test('live news of a row beyond the far edge is passed over, or paging would skip what lies between', () => {
  expect(print(live(chat('e5 f6'), 'a1* g7'))).toBe('e5 f6 g7')
  expect(print(live(feed('f6 e5'), 'a1* b7'))).toBe('b7 f6 e5')
})

test('no fetch continues from a row that moved beyond the far edge', () => {
  const fetching = begin(live(feed('g7 f6 e5'), 'g1'), { point: 'end' })
  expect(fetching.query?.from).toEqual([5, 'e'])
  expect(print(answer(fetching, 'd4 g1'))).toBe('f6 e5 d4 g1')
})

test('the stream bounds span from the newest fetched row to the newest that arrived', () => {
  expect(findStreamBounds(live(chat('a1 b2'), 'c3 d4'))).toMatchObject({ fetched: { id: 'b' }, live: { id: 'd' } })
  expect(findStreamBounds(live(feed('b2 a1'), 'c3'))).toMatchObject({ fetched: { id: 'b' }, live: { id: 'c' } })
  expect(findStreamBounds(live(chat('a1 b2'), 'a1*'))).toBeUndefined()
})

test('prepending takes only what is new and not older than the first row', () => {
  expect(print(prependEntries(feed('e5 d4'), entries('g7 a1 d9 f6')))).toBe('g7 f6 e5 d4')
})
