import { afterEach, expect, test, vi } from 'vitest'
import { initialAppDb } from '../state/tree'
import { publish, subscribe } from './bus'
import {
  checkStates,
  dispatch,
  drainQueue,
  type EffectsOnly,
  type Outcome,
  onEffect,
  onEvent,
  type Template,
} from './events'
import { setLogWriter } from './log'
import { getState, type State, stateCell } from './store'
import { defineSubscriptions, getNode, getShown, read, showFrame, watch } from './subscriptions'
import './timers.effects'

declare module './events' {
  interface Events {
    'test/play': [name: string]
  }
  interface Effects {
    note: string
  }
}

declare module './subscriptions' {
  interface Subscriptions {
    'test/words': () => string[]
    'test/fragile': () => string
  }
}

function start(plays: Record<string, (state: State) => Outcome>) {
  const notes: string[] = []
  stateCell.value = initialAppDb
  setLogWriter((level, [first]) => notes.push(`${level} ${first}`))
  onEffect('note', (text) => {
    if (text === 'throw') throw new Error('broken effect')
    notes.push(`${text}@${getState().info}`)
  })
  onEvent('test/play', ({ state }, name) => (plays[name] ?? (() => ({ note: name })))(state))
  return notes
}

afterEach(() => {
  checkStates(() => undefined)
  vi.useRealTimers()
})

test('effects run in their order after the state stands, and what they dispatch joins the end of the queue', async () => {
  const notes = start({
    a: (state) => [
      { note: '1', dispatch: ['test/play', 'c'], state: { ...state, info: 'new' } },
      false,
      [{ note: '1' }],
    ],
  })
  dispatch('test/play', 'a')
  dispatch('test/play', 'b')
  expect(notes).toEqual([])
  await Promise.resolve()
  expect(notes).toEqual(['1@new', '1@new', 'b@new', 'c@new'])
})

test('a broken handler, a broken effect and an unknown event are reported, and the queue goes on', () => {
  const notes = start({
    handler: () => {
      throw new Error('broken handler')
    },
    effect: () => [{ note: 'throw' }, { note: 'next effect' }],
  })
  dispatch('test/play', 'handler')
  dispatch('test/play', 'effect')
  // @ts-expect-error In our own code, an unknown id does not compile.
  dispatch('no/such-event')
  // @ts-expect-error Nor do wrong arguments.
  dispatch('test/play', 7)
  drainQueue()
  expect(notes).toEqual(['error failed:', 'error failed:', 'next effect@null', 'error failed:', '7@null'])
})

test('a missing event in the queue is reported, and later events are still handled', async () => {
  const notes = start({ a: () => ({ dispatchAll: [undefined as never, ['test/play', 'b']] }) })
  dispatch('test/play', 'a')
  await Promise.resolve()
  dispatch('test/play', 'c')
  await Promise.resolve()
  expect(notes).toEqual(['error failed:', 'b@null', 'c@null'])
})

// The type check holds these two: it fails when one of them compiles.
// @ts-expect-error The reply would fall into the optional count.
void (['pop-view'] satisfies Template<string>)
// @ts-expect-error The second state would undo the first.
void ([{ state: initialAppDb }, { state: initialAppDb }] satisfies Outcome)

test('a state that fails the check is not installed, but the effects still run', () => {
  const notes = start({ a: (state) => ({ state: { ...state, info: 'bad' }, note: 'a' }) })
  checkStates((state) => state.info === 'bad')
  dispatch('test/play', 'a')
  drainQueue()
  expect(notes).toEqual(['warn db schema-check failure - no changes applied', 'a@null'])
})

test('of a burst with one key only the last is dispatched', async () => {
  vi.useFakeTimers()
  const debounce = (key: string, name: string): EffectsOnly => ({
    dispatchDebounce: { key, event: ['test/play', name], delay: 250 },
  })
  const notes = start({ a: () => [debounce('k', 'first'), debounce('other', 'other'), debounce('k', 'last')] })
  dispatch('test/play', 'a')
  await vi.advanceTimersByTimeAsync(250)
  expect(notes).toEqual(['other@null', 'last@null'])
})

test('views hear once a frame, only of changes of value, and past a derivation that throws', () => {
  defineSubscriptions({
    'test/fragile': ({ state }) => (state.info as string).trim(),
    'test/words': ({ state }) => state.info?.trim().split(' ') ?? [],
  })
  stateCell.value = { ...initialAppDb, info: 'a b' }
  const [fragile, words, listener] = [getNode('test/fragile', []), getNode('test/words', []), vi.fn()]
  const ends = [watch(fragile, () => {}), watch(words, listener)]

  stateCell.value = { ...initialAppDb, info: 'a b ' }
  showFrame()
  expect(listener).not.toHaveBeenCalled()

  stateCell.value = { ...initialAppDb, info: 'c' }
  stateCell.value = initialAppDb
  expect([read('test/words'), getShown(words)]).toEqual([[], ['a', 'b']])
  showFrame()
  expect(listener).toHaveBeenCalledOnce()
  expect(() => getShown(fragile)).toThrow()
  for (const end of ends) end()
})

test('the bus delivers in order, after the publisher has returned, to those still subscribed, past one that throws', async () => {
  const heard: unknown[] = []
  subscribe('scroll-container/do-scroll-to', () => {
    throw new Error('broken subscriber')
  })
  subscribe('scroll-container/do-scroll-to', (offset) => heard.push(offset))
  const end = subscribe('scroll-container/do-scroll-to', () => heard.push('ended'))
  publish('scroll-container/do-scroll-to', 0)
  publish('scroll-container/do-scroll-to-home', true)
  publish('scroll-container/do-scroll-to', 7)
  end()
  await Promise.resolve()
  expect(heard).toEqual([0, 7])
})
