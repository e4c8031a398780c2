// What every window list does, whoever owns it.
import { fill, onEvent, type Template } from '../../core/events'
import { keepIfEqual, withFields } from '../../core/values'
import { type ApiFailure, getRetryDelayMs, isOutOfReach, isRefusal } from '../../model/api/failure'
import type { ScrollContainerState } from '../../state/scrolling'
import { fetchList, findList, type ListAddress, updateList } from '../../state/windowList/addresses'
import {
  endFetch,
  type FetchOptions,
  failFetch,
  isSuperseded,
  withDoubt,
  withOutdatedStart,
  withoutCursor,
  withoutRecords,
} from '../../state/windowList/fetching'
import { getServiceRows, initialWindowList, type Reading } from '../../state/windowList/windowList'

interface ScrollArguments {
  address: ListAddress
  /** The owner's event for every stop and every hit. */
  notify: Template<ListAddress> | undefined
}

declare module '../../core/events' {
  interface Events {
    'winlist/fetch': [address: ListAddress, options: FetchOptions]
    'winlist/rx-failure': [address: ListAddress, fetchNumber: number, failure: ApiFailure]
    'winlist/end-pause': [address: ListAddress, fetchNumber: number]
    /** The owner has no page to give, and nothing has failed. */
    'winlist/end-fetch': [address: ListAddress, fetchNumber: number]
    'winlist/remove-skippable-items': [address: ListAddress]
    'winlist/record-reading': [address: ListAddress, reading: Reading | null]
    /** Live changes of the list may have been missed. It is fetched again, at once if it is on screen, else when shown. */
    'winlist/mark-outdated': [address: ListAddress, isOnFirstPage?: boolean]
    'window-list/scroll-container-event-hit-top': [scroll: ScrollArguments]
    'window-list/scroll-container-event-hit-bottom': [scroll: ScrollArguments]
    'window-list/scroll-container-event-scroll-stopped': [scroll: ScrollArguments]
    'scroll-container/record-state': [scrolling: ScrollContainerState]
    'scroll-container/do-scroll-to': [offset: number]
    'scroll-container/do-scroll-to-home': []
  }
}

onEvent('winlist/fetch', ({ state }, address, options) => fetchList(state, address, options))

// The list's view asks again once the pause is over. Only the first failure in a row is worth a notice.
onEvent('winlist/rx-failure', (inputs, address, fetchNumber, failure) => {
  const { state } = inputs
  const list = findList(state, address) ?? initialWindowList
  if (isSuperseded(list, fetchNumber)) return undefined
  const { failures, query } = list
  // The service sent records beyond the loaded ones, but none that can be read. It would send the same again.
  if (query?.from && !list.outdated && failure.kind === 'coercion')
    return { dispatch: ['winlist/end-fetch', address, fetchNumber] }
  // The row to continue from may be gone, or the whole list. The answer to the next fetch, for the first page, tells.
  const isCursorGone = query?.from !== undefined && isOutOfReach(failure)
  const isGone = !isCursorGone && isOutOfReach(failure)
  const left = isCursorGone ? withoutCursor(list) : isGone ? withoutRecords(list) : list
  const isRefused = isRefusal(failure) && !isCursorGone
  // In place of its rows, the list says that it was refused.
  const needsNotice = failures === 0 && !isCursorGone && !(isRefused && left.showing.length === 0)
  return [
    {
      state: updateList(state, address, () => failFetch(left, isRefused)),
      dispatchLater: {
        event: ['winlist/end-pause', address, fetchNumber],
        delay: getRetryDelayMs(failures + 1, failure, inputs),
      },
    },
    needsNotice && { dispatch: ['report-api-failure', failure] },
  ]
})

onEvent('winlist/end-pause', ({ state }, address, fetchNumber) => ({
  state: updateList(state, address, (list) =>
    list.fetchNumber === fetchNumber ? withFields(list, { isPaused: false }) : list,
  ),
}))

onEvent('winlist/end-fetch', ({ state }, address, fetchNumber) => ({
  state: updateList(state, address, (list) => (isSuperseded(list, fetchNumber) ? list : endFetch(list))),
}))

onEvent('winlist/mark-outdated', ({ state }, address, isOnFirstPage) => ({
  state: updateList(state, address, isOnFirstPage ? withOutdatedStart : withDoubt),
}))

onEvent('winlist/record-reading', ({ state }, address, reading) => ({
  state: updateList(state, address, (list) => withFields(list, { reading: keepIfEqual(list.reading, reading) })),
}))

onEvent('winlist/remove-skippable-items', ({ state }, address) => ({
  state: updateList(state, address, (list) => keepIfEqual(list, { ...list, showing: getServiceRows(list) })),
}))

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
