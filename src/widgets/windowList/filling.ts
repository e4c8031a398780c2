// What a list on screen fetches by itself: its first page, the way to its goal, and the rows that the reader waits for.
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { type FetchOptions, findNeededFetch } from '../../state/windowList/fetching'
import { edges, findOutside, reaches } from '../../state/windowList/stretch'
import type { WindowList } from '../../state/windowList/windowList'
import type { ListScroller } from './ListScroller'
import { findGoalIndex, getHomeEdge, type ListSettings } from './viewpoint'

function getFirstFetch({ initialFilt, initialSection: section, initialElement }: ListSettings): FetchOptions {
  const filt = initialFilt ?? null
  return { point: 'init', filt, forgetsPlace: true, backTo: initialElement, ...(section !== undefined && { section }) }
}

/** Undefined when the list holds the rows of its goal. */
function findFetchToGoal(list: WindowList, scroller: ListScroller): FetchOptions | undefined {
  const { goal } = scroller.viewpoint
  const { settings } = scroller.commit
  const { markerValue } = settings
  if (goal !== 'home' && goal !== 'marker') return undefined
  if (list.outdated && goal === 'marker') return getFirstFetch(settings)
  const index = findGoalIndex(list, goal, settings)
  // The pages reach the marker, but all that they hold after it is deleted.
  const isBehindDeleted =
    goal === 'marker' && index === undefined && markerValue !== undefined && findOutside(list, markerValue) !== 'end'
  if (scroller.lacksRowsBelow || (isBehindDeleted && !list.atEnd)) return { point: 'end' }
  if (index === undefined && (list.outdated || !reaches(list, getHomeEdge(settings)))) {
    return { point: 'init', filt: settings.initialFilt ?? null, forgetsPlace: true }
  }
  if (index !== 0 || list.atStart) return undefined
  // The list opens at its first row. The rows above come while the reader is here already, and must not move this one,
  // unless the list turns out to open further up: the page that was to begin at the marker may have been refused.
  if (markerValue === undefined || findOutside(list, markerValue) !== 'start') scroller.viewpoint.goal = undefined
  return { point: 'start' }
}

export function fetchWhatIsMissing(scroller: ListScroller): void {
  const { viewpoint, commit } = scroller
  const { address } = commit.settings
  // The page follows the state a frame later. Until it has, nothing can be said about what the reader sees.
  const list = read('winlist/data', address)
  if (list.showing !== commit.list.showing) return
  // The list stands at its goal by now. No page is missing there when Back led to rows that are loaded, or when a current
  // list also holds the row before the marker.
  const markerIndex = viewpoint.goal === 'marker' && !list.outdated && findGoalIndex(list, 'marker', commit.settings)
  if (typeof viewpoint.goal === 'object' || (markerIndex && !scroller.lacksRowsBelow)) viewpoint.goal = undefined
  // The first page may hold only some of the old rows in view. The others stay until their pages have come.
  if (viewpoint.goal && list.outdated && !list.reading && viewpoint.reading)
    dispatch('winlist/record-reading', address, viewpoint.reading)
  if (list.inFlight || list.isPaused) return
  // The rows of a saved file are fetched once the live stream is open. Before that, they would be outdated again.
  if (list.outdated && list.initialised && list.streamNumber === 0) return

  const opening =
    list.owedQuery ?? (list.initialised ? findFetchToGoal(list, scroller) : getFirstFetch(commit.settings))
  if (!opening) viewpoint.goal = undefined
  // New records turn up at the home end. A reader who is not far from it sees them without scrolling there first.
  const home = getHomeEdge(commit.settings)
  const waitingAt = edges.filter((edge) => (edge === home ? scroller.isNear(edge) : scroller.isAt(edge)))
  const options = opening ?? findNeededFetch(list, waitingAt)
  if (options && !opening) dispatch('winlist/record-reading', address, viewpoint.reading)
  if (options) dispatch('winlist/fetch', address, options)
}
