// Which of a list's rows stand in the page. Every drawn row costs time in each layout, whether it is in view or not.
import { findIndexes } from '../../state/windowList/stretch'
import type { WindowList } from '../../state/windowList/windowList'
import { findGoalIndex, getHomeEdge, isLeavingLater, type ListSettings, type Viewpoint } from './viewpoint'

export type Indexes = [first: number, beyond: number]

/**
 * How many rows are drawn on each side of the view. The number is left alone while it stays between the least and the
 * most, so that rows come and go in batches. Removing rows above the view sets the scroll offset, which ends a flick on
 * phones, so far more rows may gather while the reader scrolls.
 */
const margin = { least: 10, usual: 25, most: 50, mostWhileScrolling: 200 }

function getRowsInView(list: WindowList, viewpoint: Viewpoint, settings: ListSettings): Indexes {
  const { goal, reading, followsHome } = viewpoint
  const [first, beyond] = reading ? findIndexes(list, reading) : [0, 0]
  if ((!goal && !followsHome) || isLeavingLater(list, viewpoint, settings)) return [first, beyond]
  const { length } = list.showing
  const count = Math.min(beyond - first, margin.most)
  const homeIndex = getHomeEdge(settings) === 'end' ? length - count : 0
  const top = Math.max(0, (goal && findGoalIndex(list, goal, settings)) ?? homeIndex)
  return [top, Math.min(length, top + count)]
}

export function chooseDrawn(list: WindowList, viewpoint: Viewpoint, settings: ListSettings): Indexes {
  const { length } = list.showing
  if (settings.drawsAll) return [0, length]
  const [first, beyond] = getRowsInView(list, viewpoint, settings)
  const [drawnFirst, drawnBeyond] = viewpoint.drawn ? findIndexes(list, viewpoint.drawn) : [first, beyond]
  const most = viewpoint.isScrolling ? margin.mostWhileScrolling : margin.most

  function getMargin(loaded: number, drawn: number): number {
    if (loaded <= margin.most) return loaded
    return drawn >= margin.least && drawn <= most ? drawn : margin.usual
  }
  return [first - getMargin(first, first - drawnFirst), beyond + getMargin(length - beyond, drawnBeyond - beyond)]
}
