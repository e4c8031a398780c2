// What the event loop and the subscription registry cost on top of the signals that they stand on.
import { computed, signal } from '@preact/signals-core'
import { dispatch, drainQueue, onEvent } from '../src/core/events'
import { type State, stateCell } from '../src/core/store'
import { defineSubscriptions, getNode, showFrame, watch } from '../src/core/subscriptions'
import { initialAppDb } from '../src/state/tree'
import { type Measurement, measureRatio } from './measure'

declare module '../src/core/events' {
  interface Events {
    'bench/count': [slot: number]
  }
}

declare module '../src/core/subscriptions' {
  interface Subscriptions {
    'bench/count': (slot: number) => unknown
  }
}

const [events, watched, eventsPerFrame] = [10_000, 2000, 10]
const slots = Array.from({ length: watched }, (_, slot) => slot)
const first: State = { ...initialAppDb, log: slots.map(() => 0) }
const count = (state: State, slot: number): State => ({
  ...state,
  log: state.log.with(slot, Number(state.log[slot]) + 1),
})

/** Both sides must tell their listeners of every change, or the comparison would be empty. */
function play(handle: (slot: number) => void, finishFrame: () => number): void {
  let told = 0
  for (let i = 1; i <= events; i++) {
    handle(i % watched)
    if (i % eventsPerFrame === 0) told += finishFrame()
  }
  if (told !== events) throw new Error(`${told} of ${events} changes were shown`)
}

function prepareOurs(): () => void {
  let told = 0
  stateCell.value = first
  onEvent('bench/count', ({ state }, slot) => ({ state: count(state, slot) }))
  defineSubscriptions({ 'bench/count': ({ state }, slot) => state.log[slot] })
  for (const slot of slots) watch(getNode('bench/count', [slot]), () => told++)
  function finishFrame() {
    told = 0
    drainQueue()
    showFrame()
    return told
  }
  return () => play((slot) => dispatch('bench/count', slot), finishFrame)
}

function prepareBare(): () => void {
  const state = signal(first)
  const views = slots.map((slot) => computed(() => state.value.log[slot])).map((node) => ({ node, shown: node.value }))
  function handle(slot: number) {
    state.value = count(state.value, slot)
  }
  function finishFrame() {
    let told = 0
    for (const view of views) {
      const value = view.node.value
      if (value !== view.shown) told++
      view.shown = value
    }
    return told
  }
  return () => play(handle, finishFrame)
}

export function measureLoop(): Measurement {
  const ratio = measureRatio(prepareOurs(), prepareBare(), { warmUps: 3, rounds: 15 })
  return { name: '10,000 events with 2,000 subscriptions / bare signals', ratio, aim: 1.3 }
}
