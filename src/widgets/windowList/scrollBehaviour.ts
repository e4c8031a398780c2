// Where a window list scrolls by itself, and what it asks for when a person scrolls it.
import { subscribe } from '../../core/bus'
import { dispatch, type Template } from '../../core/events'
import { read } from '../../core/subscriptions'
import type { ScrollContainerState } from '../../state/scrolling'
import type { ListAddress } from '../../state/windowList/addresses'
import type { Entry, SortKey } from '../../state/windowList/windowList'
import { getContentTop, getRows, rememberPlace, restorePlace } from './place'
import {
  getLowestOffset,
  type HomeTarget,
  measureScrolling,
  type ScrollEventKind,
  type ScrollOptions,
  scrollHome,
  watchScrolling,
} from './scrollWatch'

declare module '../../core/bus' {
  interface Topics {
    'scroll-container/do-scroll-to': number
    'scroll-container/do-scroll-to-home': true
    'scroll-container/update': true
  }
}

export interface ScrollSettings extends ScrollOptions {
  address: ListAddress
  homeTarget?: HomeTarget
  /** Opens at the bottom, and stays there while whoever reads is near it. */
  stickToBottom?: boolean
  /** Opens at the first entry whose sort key is at least this, when there is one. */
  markerValue?: SortKey | undefined
  /** Fired whenever scrolling stops or hits an edge. */
  notifyScrollStopped?: Template<ListAddress>
  /** Hears of every movement, for what must follow the finger. */
  onScrollEvent?: (kind: ScrollEventKind, state: ScrollContainerState) => void
}

export interface Commit extends ScrollSettings {
  showing: readonly Entry[]
}

/** How far back a list pages by itself in search of its marker. */
const maxPagesToMarker = 20

/** `settle` is to be called after every commit, the first included. */
export function startScrollBehaviour(container: HTMLElement, content: HTMLElement, first: Commit) {
  const { address, homeTarget = 'top' } = first
  let commit = first
  let isOpening = first.stickToBottom || first.markerValue !== undefined
  let owedEdge: HomeTarget | undefined
  let measured: { height: number; visibleHeight: number; showing: unknown } | undefined
  /** The entries from which the list has paged by itself; when one is still outermost, there is no more. */
  const pagedFrom = new Set<string>()

  container.scrollTop = read('top-view')?.markerData ?? 0
  let place = rememberPlace(container)
  let scrolling = measureScrolling(container, first.tolerance)

  function remember() {
    place = rememberPlace(container)
    scrolling = measureScrolling(container, first.tolerance)
  }

  function hit(edge: HomeTarget) {
    // The list takes one fetch at a time, and whoever waits at an edge will not hit it again.
    const list = read('winlist/data', address)
    if (list.inFlight && list.query?.point !== (edge === 'top' ? 'start' : 'end')) owedEdge = edge
    dispatch(`window-list/scroll-container-event-hit-${edge}`, { address, notify: commit.notifyScrollStopped })
  }

  const watch = watchScrolling(container, first, (kind, state) => {
    commit.onScrollEvent?.(kind, state)
    if (kind === 'scroll') {
      if (Math.abs(state.contScrollTop - place.scrollTop) > 1) isOpening = false
      // When rows grew unnoticed, the landmarks must stay as they were until that is made up for, later in this frame.
      if (content.clientHeight === measured?.height) remember()
    }
    // Rows that pass by on the way to the marker are not being read.
    if (isOpening && commit.showing.length > 0) return
    if (kind === 'hit-top' || kind === 'hit-bottom') hit(kind === 'hit-top' ? 'top' : 'bottom')
    if (kind === 'scroll-stopped') {
      dispatch('scroll-container/record-state', state)
      dispatch('window-list/scroll-container-event-scroll-stopped', { address, notify: commit.notifyScrollStopped })
    }
  })

  /** Goes on until the first page is there, since what was kept from an earlier visit may not hold the marker. */
  function open(isAtRest: boolean) {
    const { showing, markerValue, stickToBottom } = commit
    const index = markerValue === undefined ? -1 : showing.findIndex(({ sortKey }) => sortKey >= markerValue)
    const rowTop = getRows(container)[index]?.getBoundingClientRect().top
    if (rowTop !== undefined)
      container.scrollTop = Math.min(rowTop - getContentTop(container), getLowestOffset(container))
    else if (stickToBottom) scrollHome(container, homeTarget)

    const oldest = showing[0]
    if (!oldest || !isAtRest) return
    isOpening = index === 0 && !pagedFrom.has(oldest.id) && pagedFrom.size < maxPagesToMarker
    pagedFrom.add(oldest.id)
    if (isOpening) dispatch('winlist/fetch', address, { point: 'start' })
    else watch.update()
  }

  /** All that was on screen has been replaced: the marker is the nearest thing to where the reader was. */
  function reopen() {
    pagedFrom.clear()
    isOpening = commit.markerValue !== undefined
    container.scrollTop = homeTarget === 'top' ? 0 : 1
  }

  function keepPlace() {
    // The reader may have scrolled since the place was remembered. At the very bottom it was the content that shrank.
    const scrollTop = measureScrolling(container).position === 'bottom' ? place.scrollTop : container.scrollTop
    const before = measureScrolling(
      { clientHeight: scrolling.elH, scrollHeight: scrolling.contH, scrollTop },
      first.tolerance,
    )
    const { nearBottom, bottomOverscroll, topOverscroll, position } = before
    const staysAtTop = homeTarget === 'top' && position === 'top'
    const isLost = !staysAtTop && !restorePlace(container, { ...place, scrollTop })
    const wasAtBottom = commit.stickToBottom && nearBottom && bottomOverscroll + 1 >= topOverscroll
    const hasGrown = measureScrolling(container).bottomOverscroll < bottomOverscroll - 1

    if (read('winlist/scroll-on-next-update?')) {
      scrollHome(container, homeTarget)
      dispatch('winlist/clear-scroll-on-next-update')
    } else if (wasAtBottom && (hasGrown || isLost)) scrollHome(container, homeTarget)
    else if (isLost) reopen()
  }

  function measure() {
    const [height, visibleHeight, { showing }] = [content.clientHeight, container.clientHeight, commit]
    const isSame =
      height === measured?.height && visibleHeight === measured.visibleHeight && showing === measured.showing
    if (!isSame) watch.update()
    measured = { height, visibleHeight, showing }
  }

  /** Nobody scrolls a list that leaves room below it, so it would never show that there is more. */
  function fillScreen() {
    const last = commit.showing.at(-1)
    if (homeTarget !== 'top' || !last || pagedFrom.has(last.id) || content.clientHeight >= container.clientHeight)
      return
    pagedFrom.add(last.id)
    dispatch('winlist/fetch', address, { point: 'end' })
  }

  function settle(next = commit) {
    commit = next
    const list = read('winlist/data', address)
    const isAtRest = !list.inFlight && list.showing === commit.showing
    if (!isOpening) keepPlace()
    if (isOpening) open(isAtRest)
    remember()
    measure()
    if (!isAtRest) return
    const edge = owedEdge
    owedEdge = undefined
    if (edge === scrolling.position) hit(edge)
    else if (list.initialised) fillScreen()
  }

  // Rows also grow without a commit of the list, as pictures and names arrive; the keyboard shrinks the container.
  const sizes = new ResizeObserver(() => settle())
  sizes.observe(content)
  sizes.observe(container)

  const obey = (scroll: () => void) => {
    isOpening = false
    scroll()
    remember()
    watch.update()
  }
  const ends = [
    subscribe('scroll-container/do-scroll-to', (offset) => obey(() => container.scrollTo(0, offset))),
    subscribe('scroll-container/do-scroll-to-home', () => obey(() => scrollHome(container, homeTarget))),
    subscribe('scroll-container/update', () => watch.update()),
    () => sizes.disconnect(),
    () => watch.end(),
  ]

  return {
    settle,
    end() {
      for (const end of ends) end()
    },
  }
}
