/*
 * Checks window lists by running whole fetches on short texts. Such a text becomes a list through
 * a first page, then a fetch is begun, live changes may come in between, and a reply is merged.
 * The outcome is compared as printed rows, as the next query or as object identity. Lists are
 * values that each call returns anew, so the order of the nested calls is the order of events: a
 * change wrapped around `begin` happens while the page is on its way.
 */
import { describe, expect, test } from 'vitest'
import {
  endFetch,
  type FetchOptions,
  failFetch,
  findNeededFetch,
  startFetch,
  takeReply,
  withDoubt,
  withLostStream,
  withOutdatedStart,
} from './fetching'
import { mergeLive, removeEntries, updateEntries, updateItem } from './merging'
import { initialReverseWindowList, initialWindowList, toEntry, type WindowList } from './windowList'

type List = WindowList<string>

/**
 * "a1 b2*" is two entries with the ids a and b and the sort keys 1 and 2; b is another copy. "!" marks a skippable one,
 * and "-" one that is deleted.
 */
const entries = (text: string) =>
  (text.match(/\S+/g) ?? []).map((word) => ({
    ...toEntry(word.charAt(0), Number.parseInt(word.slice(1), 10), word),
    isLocal: word.endsWith('!'),
  }))
const print = (list: List) => list.showing.map(({ item }) => item).join(' ')
/**
 * New records join at this edge: the bottom of a normal list, the top of a reverse one. A first
 * page counts as reaching it.
 */
const getHome = (list: List) => (list.sortDir === 'reverse' ? 'start' : 'end')

const start = (list: List, options: FetchOptions) => startFetch(list, options, list.fetchNumber + 1, getHome(list))
/**
 * When no fetch is made the list comes back as it was, so `answer` would then reply under the old
 * fetch number.
 */
const begin = (list: List, options: FetchOptions) => start(list, options) ?? list
/**
 * The reply carries the list's current fetch number, so it answers the newest fetch. Words with
 * "-" go in as `deleted` and get no row.
 */
function answer(list: List, page: string, isLast = false) {
  const deleted = entries(page).filter(({ item }) => item.endsWith('-'))
  const rest = entries(page).filter(({ item }) => !item.endsWith('-'))
  return takeReply(list, { fetchNumber: list.fetchNumber, entries: rest, deleted, isLast }, getHome(list))
}
const from = (text: string) => ({ point: 'end', filt: null, from: [Number(text.slice(1)), text.charAt(0)] })
const live = (list: List, text: string) => mergeLive(list, entries(text), getHome(list))

/**
 * Unless `isLast` is set, rows before the first one may still be missing: "a1 b2" gives `checked`
 * 1 to 2, `atEnd` true and `atStart` false.
 */
const chat = (text: string, isLast = false) => answer(begin(initialWindowList, { point: 'init' }), text, isLast)
const feed = (text: string, isLast = false) => answer(begin(initialReverseWindowList, { point: 'init' }), text, isLast)

describe('a page', () => {
  // A page that overlaps `checked` is joined to it; one that does not takes its place. With a1 to
  // e5 shown, the first page "b2 d4" spans 2 to 4: c3 lies inside and goes, e5 goes because a
  // first page reaches the end, and a1 stays as older. With `checked` 1 to 2, the page "e5 f6"
  // does not meet it, even if a live e5 is shown, so a1 and b2 are dropped.
  test.each([
    ['at the start goes before equal keys', chat('c2 d3'), 'start', 'a1 b2', 'a1 b2 c2 d3'],
    ['at the end goes after equal keys, and moves a row by its new key', chat('a1 b2'), 'end', 'c2 a4', 'b2 c2 a4'],
    ['is sorted downwards in a reverse list', feed('d4'), 'end', 'a1 c3 b2', 'd4 c3 b2 a1'],
    ['at init wins over the shown copy and keeps what is older', chat('a1 b2 c3'), 'init', 'b2* c3 d4', 'a1 b2* c3 d4'],
    ['at init removes what it should contain but does not', chat('a1 b2 c3 d4 e5'), 'init', 'b2 d4', 'a1 b2 d4'],
    ['at init replaces rows that it does not meet', chat('a1 b2'), 'init', 'e5 f6', 'e5 f6'],
    ['at init takes no live row as proof that nothing is missing', live(chat('a1 b2'), 'e5'), 'init', 'e5 f6', 'e5 f6'],
    ['at init does not take a row that moved as such proof', feed('c3 b2 a1'), 'init', 'f9 a8', 'f9 a8'],
    ['at init keeps later pages and skippable rows', feed('x5! c3 b2 a1'), 'init', 'd4 c3', 'x5! d4 c3 b2 a1'],
    ['at init that is empty leaves nothing', chat('a1'), 'init', '', ''],
    ['drops what it marks as deleted, even at its edges', chat('a1 b2 c3'), 'init', 'a1- b2 c3-', 'b2'],
    ['that replaces leaves nothing else', chat('a1 b2 x3!'), 'replace', 'b2 c3', 'b2 c3'],
    ['fills a gap before a live row', live(chat('a1'), 'd4'), 'end', 'b2 c3 d4', 'a1 b2 c3 d4'],
    ['that falls short of a live row leaves that row to paging', live(chat('a1'), 'g7'), 'end', 'b2 c3', 'a1 b2 c3'],
    ['that confirms live rows keeps those after them', live(chat('a1'), 'b2 c3 d4'), 'end', 'b2 c3', 'a1 b2 c3 d4'],
  ] as const)('%s', (_, list, point, page, expected) => {
    expect(print(answer(begin(list, { point }), page))).toBe(expected)
  })

  test('that is all there is removes older rows too', () => {
    // Without `isLast` a1 would stay, since the page starts at 2 and older rows could follow. With
    // it the page reaches both edges, so any service row that it lacks is gone.
    expect(print(answer(begin(chat('a1 b2'), { point: 'init' }), 'b2', true))).toBe('b2')
  })

  // Changes are noted in `changedLive` even when the list does not take them, because the page may
  // make room. x0 lies before `checked` 1 to 2 and is left out at first; the page "x0 a1 b2"
  // widens the span to 0, and the noted x0* then wins. After "a1 b2" it is still outside and stays
  // out.
  test.each([
    ['keeps a row that was edited', (list: List) => live(list, 'b2*'), 'a1 b2', 'a1 b2*'],
    ['keeps a row that was changed here', (list: List) => updateEntries(list, entries('b2*')), 'a1 b2', 'a1 b2*'],
    ['does not bring a deleted row back', (list: List) => removeEntries(list, ['b', 'c']), 'a1 b2 c3', 'a1'],
    ['keeps a row that left and returned', (list: List) => live(removeEntries(list, ['b']), 'b2*'), 'a1', 'a1 b2*'],
    ['takes the edit of a row that only the page holds', (list: List) => live(list, 'x0*'), 'x0 a1 b2', 'x0* a1 b2'],
    ['keeps no row beyond the far edge that was edited', (list: List) => live(list, 'x0*'), 'a1 b2', 'a1 b2'],
    ['keeps what arrived, but no old row behind a gap', (list: List) => live(list, 'a1* g7'), 'e5 f6', 'e5 f6 g7'],
  ])('that was on its way %s meanwhile', (_, change, page, expected) => {
    expect(print(answer(change(begin(chat('a1 b2'), { point: 'init' })), page))).toBe(expected)
  })

  test('is fetched again when it may hold a row whose partial change came too early', () => {
    // No shown row matches, so `String` is never called; as a query is awaited, `missChange` only
    // sets `hasMissedChange`.
    const reacted = updateItem(begin(chat('b2'), { point: 'start' }), (item) => item === 'a1', String)
    expect(findNeededFetch(answer(reacted, 'a1'), [])).toEqual({ point: 'init' })
  })

  test('that is equal changes no object', () => {
    const list = chat('a1')
    // `toBe` is needed here: `toEqual` would also accept a new array with equal rows, which would
    // be drawn again.
    expect(answer(begin(list, { point: 'init' }), 'a1').showing).toBe(list.showing)
  })
})

describe('a fetch', () => {
  // An edge counts as reached once a page brings no unknown record and no key past the one it
  // continued from. After "b2 a1" in a feed, the next page continues from 1; receiving b2 and a1
  // again sets `atEnd`, and no further fetch is made. Deleted records count as known too, so a
  // repeated "c3-" also ends the paging.
  test.each([
    [
      'continues from the last row that is not skippable',
      chat('a1 b2 x3!'),
      { point: 'end' },
      { point: 'end', filt: null, from: [2, 'b'] },
    ],
    ['at the edge of an empty list is a first page', chat(''), { point: 'end' }, { point: 'init', filt: null }],
    [
      'with a filter starts over',
      chat('a1'),
      { point: 'replace', filt: 'x', section: 'B' },
      { point: 'replace', filt: 'x', section: 'B' },
    ],
    ['is not made past the known far edge', chat('a1', true), { point: 'start' }, undefined],
    [
      'is not made again where one brought nothing new',
      answer(begin(feed('b2 a1'), { point: 'end' }), 'b2 a1'),
      { point: 'end' },
      undefined,
    ],
    ['goes on after a short page', answer(begin(feed('d4'), { point: 'end' }), 'c3'), { point: 'end' }, from('c3')],
    [
      'goes on from the last deleted record of a page that has no others',
      answer(begin(feed('d4'), { point: 'end' }), 'c3- b2-'),
      { point: 'end' },
      from('b2'),
    ],
    [
      'is not made again where one brought the same deleted records',
      answer(begin(answer(begin(feed('d4'), { point: 'end' }), 'c3-'), { point: 'end' }), 'c3-'),
      { point: 'end' },
      undefined,
    ],
    [
      'is not made again where one ended without a page',
      endFetch(begin(feed('a1'), { point: 'end' })),
      { point: 'end' },
      undefined,
    ],
    ['is not made while another is in flight', begin(chat('a1'), { point: 'end' }), { point: 'init' }, undefined],
  ] as const)('%s', (_, list, options, query) => {
    expect(start(list, options)?.query).toEqual(query)
  })

  test('that was superseded is ignored when its reply comes', () => {
    const first = begin(chat('b2'), { point: 'start' })
    const second = begin(first, { point: 'init', supersede: true })
    expect(takeReply(second, { fetchNumber: first.fetchNumber, entries: entries('a1') }, 'end')).toBe(second)
    expect(answer(second, 'b2 c3')).toMatchObject({ initialised: true, inFlight: false, query: null })
  })

  test('stands behind a page that was asked for before the list, until its own reply comes', () => {
    const early = { entries: entries('c3 b2 a1') }
    const first = takeReply(begin(initialReverseWindowList, { point: 'init' }), early, 'start')
    expect(print(first)).toBe('c3 b2 a1')
    const current = answer(first, 'd4 c3 a1')
    // b2 was in the early page but is missing between 3 and 1 here, so it goes.
    expect(print(current)).toBe('d4 c3 a1')
    expect(takeReply(current, early, 'start')).toBe(current)
  })

  test('of a first page that failed is needed again, as it was, once the pause is over', () => {
    const failed = failFetch(begin(chat('a1'), { point: 'replace', filt: 'x' }))
    expect(findNeededFetch(failed, [])).toBeUndefined()
    expect(findNeededFetch({ ...failed, isPaused: false }, [])).toEqual({ point: 'replace', filt: 'x' })
  })

  test.each([
    ['fails', failFetch],
    ['is superseded', (list: List) => begin(list, { point: 'init', supersede: true })],
    ['ends without a page', endFetch],
  ])('that %s leaves the list outdated when a change has waited for its page', (_, end) => {
    // An outdated list joins no page: `join` returns undefined, and the old rows have to be
    // confirmed again.
    expect(end(withDoubt(begin(feed('b2 a1'), { point: 'end' }))).outdated).toBe(true)
  })

  test('that was to replace the rows and failed lets no later page join them', () => {
    const failed = failFetch(begin(feed('f6 e5 b2 a1'), { point: 'replace', filt: 'x' }))
    expect(start(failed, { point: 'end' })?.query).toEqual({ point: 'replace', filt: 'x' })
    // Were the old stretch 6 to 1 still held to be complete, this page would join it and b2 and a1
    // would stay.
    expect(print(answer(begin(failed, { point: 'init' }), 'f6 e5'))).toBe('f6 e5')
  })
})

// What counts is whether the key lies in the complete stretch. For "e5 f6", g7 is taken because
// the list reaches its end, but a1 could hide missing rows. When g moves from 7 to 1, its old
// place was confirmed and its new one is not, so its row goes. In an outdated list a1 itself is
// unconfirmed, so its edit is shown.
test.each([
  ['beyond the far edge is left to paging', chat('e5 f6'), 'a1* g7', 'e5 f6 g7'],
  ['is taken anywhere by a list that holds all there is', feed('f6 e5', true), 'a1 b7', 'b7 f6 e5 a1'],
  ['that moves beyond the far edge leaves the list', feed('g7 f6 e5'), 'g1', 'f6 e5'],
  [
    'is not put behind a page far back',
    answer(begin(chat(''), { point: 'init', from: [1, 'a'] }), 'b2 c3'),
    'z9 b2*',
    'b2* c3',
  ],
  ['is not put behind what a lost stream has missed', withLostStream(chat('a1'), 1), 'z9 a1*', 'a1*'],
])('a live row %s', (_, list, arriving, expected) => {
  expect(print(live(list, arriving))).toBe(expected)
})

test('after a lost stream the rows in view stay until pages have confirmed them, and all others are dropped', () => {
  const all = 'a1 b2 c3 d4 e5 f6 g7 h8 i9 j10 k11'
  const reading = { start: 7, end: 9, firstId: 'g', offset: 0 }
  const first = begin(withLostStream({ ...chat(all), reading }, 1), { point: 'init' })
  expect(first.query).toMatchObject({ point: 'end', from: [2, 'b'] })
  const halfway = answer(first, 'c3 d4 f6 g7*')
  // The page covers 2 to 7, so e5 is gone. h8 and i9 are in view but unchecked, and the page
  // continued from a loaded row, so all the other old rows wait for the next page.
  expect([print(halfway), findNeededFetch(halfway, [])]).toEqual(['a1 b2 c3 d4 f6 g7* h8 i9 j10 k11', { point: 'end' }])
  const done = answer(begin(halfway, { point: 'end' }), 'i9* j10')
  // `checked` is now 3 to 10 and covers the view. h8 was missing from the page, and a1, b2 and k11
  // lie outside the span, so they are dropped.
  expect([print(done), findNeededFetch(done, [])]).toEqual(['c3 d4 f6 g7* i9* j10', undefined])
})

test.each([
  ['stay, also when the first page does not reach back to them', { id: 'b', sortKey: 2 }, 'c3* d4*', 'b2 c3* d4* e5'],
  ['give way to a page that is far from them', { id: 'm', sortKey: 13 }, 'n14 o15', 'n14 o15'],
])('after a lost stream the rows in view %s', (_, backTo, page, expected) => {
  const opened = begin(withLostStream(chat('b2 c3 d4 e5'), 1), { point: 'init', forgetsPlace: true, backTo })
  // The reply at 25 does not reach back to `backTo`, so the next page continues from that entry.
  // Key 2 is among the loaded rows 2 to 5, so they stay while e5 is unchecked; 13 is not, so they
  // go at once.
  const owing = answer({ ...opened, reading: { start: 3, end: 5, firstId: 'c', offset: 0 } }, 'y25 z26')
  expect(print(answer(begin(owing, findNeededFetch(owing, []) ?? { point: 'end' }), page))).toBe(expected)
})

test('after a lost stream the very first row stays, though the page that continues from it lacks it', () => {
  const reading = { start: 3, end: 4, firstId: 'c', offset: 0 }
  const first = begin(withLostStream({ ...chat('a1 b2 c3 d4', true), reading }, 1), { point: 'init' })
  const merged = answer(first, 'b2 c3 d4')
  expect([first.query?.from, print(merged), findNeededFetch(merged, [])]).toEqual([
    [1, 'a'],
    'a1 b2 c3 d4',
    { point: 'start' },
  ])
  // An empty page brings nothing new and so marks the start as reached; a1 would have been on it
  // and is now known to be gone.
  expect(print(answer(begin(merged, { point: 'start' }), ''))).toBe('b2 c3 d4')
})

test('a change on the first page costs one page, unless the reader is further down', () => {
  const all = feed('f6 e5 d4 c3 b2 a1', true)
  const first = withOutdatedStart(all)
  const fetched = answer(begin(first, findNeededFetch(first, []) ?? { point: 'end' }), 'c7 f6')
  expect([print(fetched), findNeededFetch(fetched, ['start', 'end'])]).toEqual(['c7 f6 e5 d4 b2 a1', undefined])
  expect(withOutdatedStart({ ...all, reading: { start: 2, end: 1, firstId: 'b', offset: 0 } }).outdated).toBe(true)
  // The first row has moved up before the reader's place was noted anew, and e has moved above it.
  const moved = live({ ...first, reading: { start: 6, end: 4, firstId: 'f', offset: 0 } }, 'f7')
  const next = answer(begin(moved, findNeededFetch(moved, []) ?? { point: 'end' }), 'd4 c3 b2 a1')
  // The page confirms 4 to 1. e5 is still within the noted view of 6 to 4 but lies before that
  // stretch, so the start is fetched next.
  expect(findNeededFetch(next, [])).toEqual({ point: 'start' })
})
