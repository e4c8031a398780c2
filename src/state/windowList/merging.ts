// How entries get into a window list: sorted, one per id, and never with a hidden gap between them.
import { compare, keepIfEqual, withFields } from '../../core/values'
import { type Entry, getNonSkippable, type Point, type SortKey, type WindowList } from './windowList'

export type Edge = 'start' | 'end'

export interface MergeRules<Item> {
  /** The edge at which the first page lies and new records turn up. */
  home: Edge
  /** True when the shown copy holds something that the incoming one must not take away. */
  keepsShown?: ((shown: Entry<Item>, incoming: Entry<Item>) => boolean) | undefined
}

export interface Page<Item> {
  point: Point
  entries: readonly Entry<Item>[]
  /** The edges beyond which the service has nothing more, as far as this page shows. */
  reaches: readonly Edge[]
}

function compareKeys(a: SortKey, b: SortKey): number {
  return compare(a.valueOf(), b.valueOf())
}

/** Negative when `a` is displayed before `b`. */
function getOrder({ sortDir }: WindowList): (a: Entry, b: Entry) => number {
  return sortDir === 'reverse'
    ? (a, b) => compareKeys(b.sortKey, a.sortKey)
    : (a, b) => compareKeys(a.sortKey, b.sortKey)
}

function indexById<Item>(entries: readonly Entry<Item>[]): Map<string, Entry<Item>> {
  return new Map(entries.map((entry) => [entry.id, entry]))
}

/** Keeps the old objects for as much as is equal, so that only rows that changed are drawn again. */
function refresh<Item>(shown: Entry<Item> | undefined, incoming: Entry<Item>): Entry<Item> {
  return shown ? keepIfEqual(shown, { ...incoming, item: keepIfEqual(shown.item, incoming.item) }) : incoming
}

/** An entry that is already shown keeps its place among equal keys; a new one joins them at the given edge. */
function unite<Item>(
  list: WindowList<Item>,
  kept: readonly Entry<Item>[],
  incoming: readonly Entry<Item>[],
  edge: Edge,
  keepsShown?: MergeRules<Item>['keepsShown'],
): WindowList<Item> {
  const unplaced = indexById(incoming)
  const updated = kept.map((shown) => {
    const copy = unplaced.get(shown.id)
    unplaced.delete(shown.id)
    return !copy || keepsShown?.(shown, copy) ? shown : refresh(shown, copy)
  })
  const united = edge === 'start' ? [...unplaced.values(), ...updated] : [...updated, ...unplaced.values()]
  return withFields(list, { showing: keepIfEqual(list.showing, united.sort(getOrder(list))) })
}

/** Takes a fetched page in. Its copies win, except over what changed live while it was on its way. */
export function mergePage<Item>(list: WindowList<Item>, page: Page<Item>, rules: MergeRules<Item>): WindowList<Item> {
  const { point, entries } = page
  const incoming = entries.filter((entry) => !list.changedLive.has(entry.id))
  if (point === 'start' || point === 'end') return unite(list, list.showing, incoming, point, rules.keepsShown)
  const kept = list.showing.filter(getSurvivalTest(list, page, rules.home))
  return unite(list, kept, incoming, rules.home, point === 'init' ? rules.keepsShown : undefined)
}

/**
 * Which shown entries outlast a first page. What it should contain but doesn't is gone. What lies beyond one of its
 * edges stays only when the entry at that edge is shown already: otherwise more may be missing in between.
 */
function getSurvivalTest<Item>(list: WindowList<Item>, page: Page<Item>, home: Edge): (entry: Entry<Item>) => boolean {
  const order = getOrder(list)
  const sorted = page.entries.toSorted(order)
  const inPage = indexById(sorted)
  const edges = { start: sorted[0], end: sorted.at(-1) }
  const meets = (edge: Edge, outermost = edges[edge]) =>
    page.point === 'init' &&
    !page.reaches.includes(edge) &&
    list.showing.some((shown) => shown.id === outermost?.id && order(shown, outermost) === 0)
  const isJoined = { start: meets('start'), end: meets('end') }

  return (entry) => {
    if (inPage.has(entry.id) || (entry.skip && page.point === 'init')) return true
    const isBefore = edges.start && order(entry, edges.start) <= 0
    const side = isBefore ? 'start' : edges.end && order(entry, edges.end) >= 0 ? 'end' : undefined
    if (side && isJoined[side]) return true
    return list.changedLive.has(entry.id) && (!side || side === home || page.reaches.includes(side))
  }
}

function markChangedLive<Item>(list: WindowList<Item>, ids: readonly string[]): WindowList<Item> {
  return list.query && ids.length > 0 ? { ...list, changedLive: new Set([...list.changedLive, ...ids]) } : list
}

/**
 * Takes in entries that arrived by themselves. News of a record beyond the window's far edge is passed over: the next
 * fetch would continue from there and skip all that lies between. A shown entry that moves there stays, as skippable.
 */
export function mergeLive<Item>(
  list: WindowList<Item>,
  entries: readonly Entry<Item>[],
  { home, keepsShown }: MergeRules<Item>,
): WindowList<Item> {
  const order = getOrder(list)
  const hasPage = list.initialised || list.showing.some(({ source }) => source !== 'stream')
  const farthest = hasPage && getNonSkippable(list).at(home === 'end' ? 0 : -1)
  const isBeyond = (entry: Entry) => farthest && order(entry, farthest) * (home === 'end' ? -1 : 1) > 0
  const incoming = entries
    .filter((entry) => !isBeyond(entry) || list.showing.some(({ id }) => id === entry.id))
    .map((entry) => ({ ...entry, source: 'stream' as const, ...(isBeyond(entry) && { skip: true }) }))
  const merged = unite(list, list.showing, incoming, home, keepsShown)
  return markChangedLive(
    merged,
    incoming.map(({ id }) => id),
  )
}

/** Changes shown entries where they stand; those that are not shown are ignored. */
export function updateEntries<Item>(
  list: WindowList<Item>,
  entries: readonly Entry<Item>[],
  mergeItems: (shown: Item, given: Item) => Item = (_, given) => given,
): WindowList<Item> {
  const given = indexById(entries)
  const changed: string[] = []
  const showing = list.showing.map((shown) => {
    const entry = given.get(shown.id)
    if (!entry) return shown
    changed.push(shown.id)
    return refresh(shown, { ...entry, item: mergeItems(shown.item, entry.item) })
  })
  return markChangedLive(withFields(list, { showing: keepIfEqual(list.showing, showing) }), changed)
}

export function updateItem<Item>(
  list: WindowList<Item>,
  isWanted: (item: Item) => boolean,
  change: (item: Item) => Item,
): WindowList<Item> {
  const entry = list.showing.find(({ item }) => isWanted(item))
  return entry ? updateEntries(list, [entry], change) : list
}

/** Puts on top, in their given order, the entries that are not shown and not older than the first that is. */
export function prependEntries<Item>(list: WindowList<Item>, entries: readonly Entry<Item>[]): WindowList<Item> {
  const shown = indexById(list.showing)
  const first = list.showing[0]
  const fresh = entries.filter(
    ({ id, sortKey }) => !shown.has(id) && (!first || compareKeys(sortKey, first.sortKey) >= 0),
  )
  if (fresh.length === 0) return list
  return markChangedLive(
    { ...list, showing: [...fresh, ...list.showing] },
    fresh.map(({ id }) => id),
  )
}

/** Also ids that are not shown count: a page that is on its way will not bring them back. */
export function removeEntries<Item>(list: WindowList<Item>, ids: readonly string[]): WindowList<Item> {
  const showing = list.showing.filter(({ id }) => !ids.includes(id))
  return markChangedLive(showing.length < list.showing.length ? { ...list, showing } : list, ids)
}
