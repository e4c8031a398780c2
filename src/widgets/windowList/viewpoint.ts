// Where the reader of a window list is, or where the list is taking the reader.
import type { Template } from '../../core/events'
import { read } from '../../core/subscriptions'
import { isPresent } from '../../core/values'
import type { ScrollContainerState } from '../../state/scrolling'
import type { ListAddress } from '../../state/windowList/addresses'
import { findIndexes, findIndexFrom, reaches } from '../../state/windowList/stretch'
import type { Cursor, Edge, Reading, SortKey, Span, WindowList } from '../../state/windowList/windowList'
import type { HomeTarget, ScrollEventKind, ScrollOptions } from './scrollWatch'

export interface ListSettings extends ScrollOptions {
  address: ListAddress
  homeTarget?: HomeTarget
  /** The list stays at its bottom while the reader is near it. */
  stickToBottom?: boolean
  /** The list opens at the first entry whose sort key is at least this, when there is one. */
  markerValue?: SortKey | undefined
  initialFilt?: string
  initialSection?: string
  /** The record at which the list opens, or the one before it. Its first page reaches back to there. */
  initialElement?: Cursor | undefined
  /** For rows that stand in a grid, where leaving out the first ones would move the others to other columns. */
  drawsAll?: boolean
  /** Fired whenever scrolling stops or hits an edge. */
  notifyScrollStopped?: Template<ListAddress>
  /** Hears of every movement, for what must follow the finger. */
  onScrollEvent?: (kind: ScrollEventKind, state: ScrollContainerState) => void
}

/** A place that the list scrolls to by itself: its home end, its marker, or the rows that were in view before Back. */
export type Goal = 'home' | 'marker' | Reading

/** It changes with every scroll event, which is too often for the state. The scroll behaviour writes it. */
export interface Viewpoint {
  /** Holds until the pages that it needs are there, or until the reader scrolls. */
  goal: Goal | undefined
  reading: Reading | null
  /** The reader is at the home end, and is to stay there when new rows come. */
  followsHome: boolean
  isScrolling: boolean
  drawn: Span | null
}

export function getHomeEdge({ homeTarget }: ListSettings): Edge {
  return homeTarget === 'bottom' ? 'end' : 'start'
}

export function findOpeningGoal(settings: ListSettings): Goal | undefined {
  if (settings.markerValue !== undefined) return 'marker'
  return settings.initialSection === undefined ? 'home' : undefined
}

/** Whoever leaves a list at its top returns to its top, and not to the rows that newer ones have pushed down since. */
export function findPlaceToReturnTo({ followsHome, reading }: Viewpoint, settings: ListSettings): Reading | null {
  return followsHome && getHomeEdge(settings) === 'start' ? null : reading
}

export function createViewpoint(settings: ListSettings, list: WindowList): Viewpoint {
  const isBack = isPresent(read('top-view')?.markerData)
  const goal = isBack && list.reading ? list.reading : findOpeningGoal(settings)
  return { goal, reading: null, followsHome: false, isScrolling: false, drawn: null }
}

/** The list is on its way home and lacks the rows there. Until their page comes, the reader's rows stay in view. */
export function isLeavingLater(list: WindowList, { goal, reading }: Viewpoint, settings: ListSettings): boolean {
  return goal === 'home' && reading !== null && !reaches(list, getHomeEdge(settings))
}

/** The index of the row that is to stand at the top of the view; undefined when the goal is the home end. */
export function findGoalIndex(list: WindowList, goal: Goal, settings: ListSettings): number | undefined {
  if (typeof goal === 'object') {
    const [first, beyond] = findIndexes(list, goal)
    // The view may have become smaller, so the old offset could hide the newest row. Rows that came since are unread.
    if (goal.isAtNewest) return beyond < list.showing.length ? beyond : undefined
    const amongThem = list.showing.slice(first, beyond).findIndex(({ id }) => id === goal.firstId)
    return Math.min(first + Math.max(0, amongThem), list.showing.length - 1)
  }
  const marker = goal === 'marker' ? settings.markerValue : undefined
  const index = marker === undefined ? undefined : findIndexFrom(list, marker)
  return index === list.showing.length ? undefined : index
}
