// The order of a list's rows, and which stretch of them is known to be complete.
import { compare } from '../../core/values'
import type { Edge, Entry, SortKey, Span, WindowList } from './windowList'

type Sorted = Pick<WindowList, 'sortDir'>

/** A part of the service's list of which no record is missing. A page is such a part, and so is a window list. */
export type Stretch = Pick<WindowList, 'sortDir' | 'checked' | 'atStart' | 'atEnd'>

export const edges = ['start', 'end'] as const

/** Negative when `a` is displayed before `b`. */
export function compareKeys({ sortDir }: Sorted, a: SortKey, b: SortKey): number {
  return sortDir === 'reverse' ? compare(b.valueOf(), a.valueOf()) : compare(a.valueOf(), b.valueOf())
}

export function isBeyond(list: Sorted, edge: Edge, key: SortKey, bound: SortKey): boolean {
  return (edge === 'end' ? compareKeys(list, key, bound) : compareKeys(list, bound, key)) > 0
}

export function isWithin(list: Sorted, span: Span | null, key: SortKey): boolean {
  return span !== null && !isBeyond(list, 'start', key, span.start) && !isBeyond(list, 'end', key, span.end)
}

/** The narrowest span that holds all the keys. */
export function findSpan(list: Sorted, keys: readonly SortKey[]): Span | null {
  const sorted = [...keys].sort((a, b) => compareKeys(list, a, b))
  const [start, end] = [sorted[0], sorted.at(-1)]
  return start === undefined || end === undefined ? null : { start, end }
}

export function reaches(stretch: Stretch, edge: Edge): boolean {
  return edge === 'start' ? stretch.atStart : stretch.atEnd
}

/** The side on which a key lies outside the stretch; undefined when the stretch covers the key. */
export function findOutside(stretch: Stretch, key: SortKey): Edge | undefined {
  const { checked } = stretch
  return edges.find((edge) => !reaches(stretch, edge) && (!checked || isBeyond(stretch, edge, key, checked[edge])))
}

/** The index of the first row that is not displayed before the key; the list's length when there is none. */
export function findIndexFrom(list: Sorted & { showing: readonly Entry[] }, key: SortKey): number {
  let [low, high] = [0, list.showing.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (compareKeys(list, (list.showing[middle] as Entry).sortKey, key) < 0) low = middle + 1
    else high = middle
  }
  return low
}

/** The indexes of the rows within the span: that of the first, and one more than that of the last. */
export function findIndexes(list: WindowList, span: Span): [first: number, beyond: number] {
  let beyond = findIndexFrom(list, span.end)
  while (list.showing[beyond]?.sortKey.valueOf() === span.end.valueOf()) beyond++
  return [findIndexFrom(list, span.start), beyond]
}

/** The side on which the reader sees old rows that no page has confirmed since the list became outdated. */
export function findUncheckedSide(list: WindowList): Edge | undefined {
  const { reading, showing } = list
  if (!reading) return undefined
  const inView = showing.slice(...findIndexes(list, reading))
  const unchecked = inView.find(({ isLocal, sortKey }) => !isLocal && findOutside(list, sortKey))
  return unchecked && findOutside(list, unchecked.sortKey)
}
