// Changes to a window list's rows that come without a fetch: from the live stream, or from the user's own actions.
import { keepIfEqual, withFields } from '../../core/values'
import { compareKeys, findOutside } from './stretch'
import type { Edge, Entry, SortKey, WindowList } from './windowList'

export function indexById<Item>(entries: readonly Entry<Item>[]): Map<string, Entry<Item>> {
  return new Map(entries.map((entry) => [entry.id, entry]))
}

/** Keeps the old objects for as much as is equal, so that only rows that changed are drawn again. */
function refresh<Item>(shown: Entry<Item>, incoming: Entry<Item>): Entry<Item> {
  return keepIfEqual(shown, { ...incoming, item: keepIfEqual(shown.item, incoming.item) })
}

export function withShowing<Item>(list: WindowList<Item>, showing: readonly Entry<Item>[]): WindowList<Item> {
  return withFields(list, { showing: keepIfEqual(list.showing, showing) })
}

/** Sorted, one entry per id. Among equal keys a shown entry keeps its place, and a new one joins at the given edge. */
export function unite<Item>(
  list: WindowList<Item>,
  kept: readonly Entry<Item>[],
  incoming: readonly Entry<Item>[],
  edge: Edge,
): WindowList<Item> {
  const unplaced = indexById(incoming)
  const updated = kept.map((shown) => {
    const copy = unplaced.get(shown.id)
    if (!copy) return shown
    unplaced.delete(shown.id)
    return refresh(shown, copy)
  })
  const united = edge === 'start' ? [...unplaced.values()].concat(updated) : updated.concat([...unplaced.values()])
  united.sort((a, b) => compareKeys(list, a.sortKey, b.sortKey))
  return withShowing(list, united)
}

function isComplete(list: WindowList, key: SortKey): boolean {
  return !list.outdated && !findOutside(list, key)
}

/** A page that is on its way may be older than these changes, so they are kept until it has come. */
function keepForPage<Item>(list: WindowList<Item>, changes: [id: string, Entry<Item> | null][]): WindowList<Item> {
  if (!list.query || changes.length === 0) return list
  return { ...list, changedLive: { ...list.changedLive, ...Object.fromEntries(changes) } }
}

/**
 * Takes in whole records, as the live stream brings them. Pages have shown every record of one stretch of the list, and a
 * record that belongs there joins it. One that belongs further out would hide those that are missing in between, so it is
 * left out until a page brings it; if its row is on screen, the row goes. But a row that no page has confirmed yet, such as
 * after a lost stream, stays until the next page decides.
 */
export function mergeLive<Item>(list: WindowList<Item>, entries: readonly Entry<Item>[], home: Edge): WindowList<Item> {
  function isTaken({ id, isLocal, sortKey }: Entry): boolean {
    if (isLocal || !list.initialised || isComplete(list, sortKey)) return true
    const shown = list.showing.find((entry) => entry.id === id)
    return shown !== undefined && !isComplete(list, shown.sortKey)
  }
  const latest = [...indexById(entries).values()]
  const passedOver = indexById(latest.filter((entry) => !isTaken(entry)))
  const kept = passedOver.size > 0 ? list.showing.filter(({ id }) => !passedOver.has(id)) : list.showing
  const taken = latest.filter(({ id }) => !passedOver.has(id))
  return keepForPage(
    unite(list, kept, taken, home),
    latest.map((entry) => [entry.id, entry]),
  )
}

/** A partial change cannot be applied to a page's copy of the row. Such a page is shown, and then fetched again. */
export function missChange<Item>(list: WindowList<Item>): WindowList<Item> {
  return list.query ? withFields(list, { hasMissedChange: true }) : list
}

/** Changes shown entries where they stand; those that are not shown are ignored. */
export function updateEntries<Item>(
  list: WindowList<Item>,
  entries: readonly Entry<Item>[],
  mergeItems: (shown: Item, given: Item) => Item = (_, given) => given,
): WindowList<Item> {
  const given = indexById(entries)
  const trusted: [string, Entry<Item>][] = []
  const showing = list.showing.map((shown) => {
    const entry = given.get(shown.id)
    if (!entry) return shown
    const changed = refresh(shown, { ...entry, item: mergeItems(shown.item, entry.item) })
    if (shown.isLocal || isComplete(list, shown.sortKey)) trusted.push([shown.id, changed])
    return changed
  })
  const updated = keepForPage(withShowing(list, showing), trusted)
  return trusted.length < given.size ? missChange(updated) : updated
}

export function updateItem<Item>(
  list: WindowList<Item>,
  isWanted: (item: Item) => boolean,
  change: (item: Item) => Item,
): WindowList<Item> {
  const entry = list.showing.find(({ item }) => isWanted(item))
  return entry ? updateEntries(list, [entry], change) : missChange(list)
}

/** Ids that are not shown count too: a page that is on its way will not bring them back. */
export function removeEntries<Item>(list: WindowList<Item>, ids: readonly string[]): WindowList<Item> {
  const showing = list.showing.filter(({ id }) => !ids.includes(id))
  return keepForPage(
    withShowing(list, showing),
    ids.map((id) => [id, null]),
  )
}
