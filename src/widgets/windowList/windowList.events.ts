// What every window list does, whoever owns it.
import { fill, onEvent, type Template } from '../../core/events'
import { keepIfEqual, withBranch, withFields } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import type { ScrollContainerState } from '../../state/scrolling'
import {
  fetchList,
  findList,
  type ItemAt,
  type ListAddress,
  updateList,
  withReply,
} from '../../state/windowList/addresses'
import { endFetch, type FetchOptions, isSuperseded, type Reply } from '../../state/windowList/fetching'
import { defaultWindowList, getNonSkippable } from '../../state/windowList/windowList'

interface ScrollArguments {
  address: ListAddress
  /** The owner's event for every stop and every hit. */
  notify: Template<ListAddress> | undefined
}

declare module '../../core/events' {
  interface Events {
    'winlist/fetch': [address: ListAddress, options: FetchOptions]
    'winlist/rx-winlist-records': [address: ListAddress, reply: Reply<ItemAt<ListAddress>>]
    'winlist/rx-failure': [address: ListAddress, fetchNumber: number, failure: ApiFailure]
    'winlist/trim-showing': [address: ListAddress]
    'winlist/clear-in-flight-flag': [address: ListAddress]
    'winlist/remove-skippable-items': [address: ListAddress]
    'winlist/set-scroll-on-next-update': []
    'winlist/clear-scroll-on-next-update': []
    'window-list/scroll-container-event-hit-top': [scroll: ScrollArguments]
    'window-list/scroll-container-event-hit-bottom': [scroll: ScrollArguments]
    'window-list/scroll-container-event-scroll-stopped': [scroll: ScrollArguments]
    'scroll-container/record-state': [scrolling: ScrollContainerState]
    'scroll-container/do-scroll-to': [offset: number]
    'scroll-container/do-scroll-to-home': []
  }
}

onEvent('winlist/fetch', ({ state }, address, options) => fetchList(state, address, options))

onEvent('winlist/rx-winlist-records', ({ state }, address, reply) => ({ state: withReply(state, address, reply) }))

onEvent('winlist/rx-failure', ({ state }, address, fetchNumber, failure) => {
  if (isSuperseded(findList(state, address) ?? defaultWindowList, fetchNumber)) return undefined
  return { state: updateList(state, address, endFetch), dispatch: ['report-api-failure', failure] }
})

onEvent('winlist/trim-showing', ({ state }, address) => ({
  state: updateList(state, address, (list) => ({ ...list, showing: list.showing.slice(0, 15), atEnd: false })),
}))

// The query stays: its reply is still taken in, unless another fetch has begun by then.
onEvent('winlist/clear-in-flight-flag', ({ state }, address) => ({
  state: updateList(state, address, (list) => withFields(list, { inFlight: false })),
}))

onEvent('winlist/remove-skippable-items', ({ state }, address) => ({
  state: updateList(state, address, (list) => keepIfEqual(list, { ...list, showing: getNonSkippable(list) })),
}))

for (const [verb, scrollOnNextUpdate] of [
  ['set', 1],
  ['clear', 0],
] as const) {
  onEvent(`winlist/${verb}-scroll-on-next-update`, ({ state }) => ({
    state: withBranch(state, 'windowList', { scrollOnNextUpdate }),
  }))
}

for (const [edge, point, direction] of [
  ['top', 'start', 'up'],
  ['bottom', 'end', 'down'],
] as const) {
  onEvent(`window-list/scroll-container-event-hit-${edge}`, ({ state }, { address, notify }) => [
    { state: updateList(state, address, (list) => withFields(list, { direction })) },
    notify && { dispatch: fill(notify, address) },
    { dispatch: ['winlist/fetch', address, { point }] },
  ])
}

onEvent(
  'window-list/scroll-container-event-scroll-stopped',
  (_, { address, notify }) => notify && { dispatch: fill(notify, address) },
)

onEvent('scroll-container/record-state', ({ state }, scrolling) => ({
  state: withFields(state, { scrollContainer: keepIfEqual(state.scrollContainer, scrolling) }),
}))

onEvent('scroll-container/do-scroll-to', (_, offset) => ({ publish: ['scroll-container/do-scroll-to', offset] }))
onEvent('scroll-container/do-scroll-to-home', () => ({ publish: ['scroll-container/do-scroll-to-home', true] }))
