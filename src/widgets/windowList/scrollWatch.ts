// Turns an element's many scroll events into the few that matter: an edge was hit, scrolling has stopped.
import type { ScrollContainerState } from '../../state/scrolling'

type Metrics = Pick<Element, 'clientHeight' | 'scrollHeight' | 'scrollTop'>
export type HomeTarget = 'top' | 'bottom'
export type ScrollEventKind = 'state' | 'scroll' | 'hit-top' | 'hit-bottom' | 'scroll-stopped'

export interface ScrollOptions {
  /** Within how many pixels of an edge a position counts as near it. */
  tolerance?: number | undefined
  scrollStoppedTimeoutMs?: number | undefined
}

export function measureScrolling(metrics: Metrics, tolerance = 200): ScrollContainerState {
  const { clientHeight, scrollHeight, scrollTop } = metrics
  const topOverscroll = 0 - Math.floor(scrollTop)
  const bottomOverscroll = scrollHeight > clientHeight ? clientHeight + Math.ceil(scrollTop) - scrollHeight : scrollTop
  return {
    elH: clientHeight,
    contH: scrollHeight,
    contScrollTop: scrollTop,
    position: topOverscroll >= 0 ? 'top' : bottomOverscroll >= 0 ? 'bottom' : null,
    nearTop: topOverscroll >= -tolerance,
    topOverscroll,
    nearBottom: bottomOverscroll >= -tolerance,
    bottomOverscroll,
  }
}

/** One pixel short of the very bottom, so that the client's own scrolling does not count as hitting it. */
export function getBottomOffset({ clientHeight, scrollHeight }: Metrics): number {
  return Math.max(0, scrollHeight - clientHeight - 1)
}

export function scrollHome(element: Metrics, homeTarget: HomeTarget): void {
  const { topOverscroll, bottomOverscroll } = measureScrolling(element)
  if (homeTarget === 'bottom' && bottomOverscroll < 0) element.scrollTop = getBottomOffset(element)
  if (homeTarget === 'top' && topOverscroll < 0) element.scrollTop = 0
}

interface ScrollWatch {
  /** Measures again after the content changed; a stop follows. */
  update(): void
  end(): void
}

export function watchScrolling(
  element: Metrics & EventTarget,
  { tolerance, scrollStoppedTimeoutMs = 200 }: ScrollOptions,
  report: (kind: ScrollEventKind, state: ScrollContainerState) => void,
): ScrollWatch {
  let state = measureScrolling(element, tolerance)
  /** As of the last scroll event. A timer may see a new offset before its event does, and must not swallow the hit. */
  let scrolled = state
  let stopTimer: ReturnType<typeof setTimeout> | undefined

  function measureAndReport(kind: ScrollEventKind) {
    state = measureScrolling(element, tolerance)
    if (kind === 'scroll' || state.contScrollTop === scrolled.contScrollTop) scrolled = state
    report(kind, state)
  }

  function awaitStop() {
    clearTimeout(stopTimer)
    stopTimer = setTimeout(() => measureAndReport('scroll-stopped'), scrollStoppedTimeoutMs)
  }

  function onScroll() {
    const before = scrolled.position
    measureAndReport('scroll')
    const hasHit = state.position !== null && state.position !== before
    if (hasHit) report(state.position === 'top' ? 'hit-top' : 'hit-bottom', state)
    // An elastic bounce past an edge is no movement of its own.
    if (hasHit || (state.topOverscroll <= 0 && state.bottomOverscroll <= 0)) awaitStop()
  }

  const events = ['scroll', 'touchend']
  for (const name of events) element.addEventListener(name, onScroll, { passive: true })
  return {
    update() {
      measureAndReport('state')
      awaitStop()
    },
    end() {
      clearTimeout(stopTimer)
      for (const name of events) element.removeEventListener(name, onScroll)
    },
  }
}
