// Takes a fetched page into a window list. Within the stretch that the page covers, the page decides what exists.
import { indexById, unite, withShowing } from './merging'
import { edges, findOutside, findSpan, findUncheckedSide, isBeyond, isWithin, reaches, type Stretch } from './stretch'
import type { Cursor, Edge, Entry, Span, WindowList, WindowListQuery } from './windowList'

export interface Page<Item> {
  entries: readonly Entry<Item>[]
  /** Records that the page holds although they are deleted. */
  deleted?: readonly Cursor[]
  /**
   * The owner knows that the service has nothing beyond this page. The number of records does not tell: pages have no
   * promised size. Otherwise the last page is the one that brings nothing new.
   */
  isLast?: boolean
}

/** The service's records, with a row or without. */
export function getRecords({ entries, deleted = [] }: Page<unknown>): Cursor[] {
  return [...entries.filter(({ isLocal }) => !isLocal), ...deleted]
}

/** Where a page lies in the service's list. `span` is `checked` widened to the entry that the page continues from. */
interface Extent extends Stretch {
  span: Span | null
  /** The side on which the next page in the same direction would lie. */
  toward: Edge
  bringsUnknown: boolean
}

function getExtent(
  list: WindowList,
  { point, from, section }: WindowListQuery,
  page: Page<unknown>,
  home: Edge,
): Extent {
  const records = getRecords(page)
  const keys = records.map(({ sortKey }) => sortKey)
  const beginsAtHome = !from && section === undefined
  const toward = point === 'start' || (beginsAtHome && home === 'end') ? 'start' : 'end'

  const unknown = new Set(records.map(({ id }) => id))
  for (const { id } of [...list.showing, ...list.deleted]) unknown.delete(id)
  const advances = unknown.size > 0 || keys.some((key) => !from || isBeyond(list, toward, key, from[0]))
  const isAt = (edge: Edge) => (edge === toward ? page.isLast === true || !advances : beginsAtHome)

  return {
    sortDir: list.sortDir,
    checked: findSpan(list, keys),
    atStart: isAt('start'),
    atEnd: isAt('end'),
    span: findSpan(list, from ? [from[0], ...keys] : keys),
    toward,
    bringsUnknown: unknown.size > 0,
  }
}

/** What the list and the page cover together; undefined when records may be missing between the two. */
function join(list: WindowList, page: Extent): Stretch | undefined {
  const [{ checked }, { span }] = [list, page]
  if (list.outdated || !checked || !span) return undefined
  if (!isWithin(list, checked, span.start) && !isWithin(list, span, checked.start)) return undefined
  // A list that has reached an edge knows every row up to there. A page that brings more rows on that side proves it
  // wrong, and even more may follow.
  const isAt = (edge: Edge) =>
    reaches(page, edge) || (reaches(list, edge) && !(edge === page.toward && page.bringsUnknown))
  const both = findSpan(
    list,
    [checked, page.checked ?? checked].flatMap(({ start, end }) => [start, end]),
  )
  return { sortDir: list.sortDir, checked: both, atStart: isAt('start'), atEnd: isAt('end') }
}

/** Whether the page would hold the row if it still existed. With the key of the page's edge, it may be on the next. */
function isInside(page: Extent, { sortKey }: Entry): boolean {
  return edges.every((edge) => reaches(page, edge) || (page.span && isBeyond(page, edge, page.span[edge], sortKey)))
}

/** Whether the next pages soon reach the rows in view: this one covers them, or continues from a loaded row. */
function isNearReader(list: WindowList, { from }: WindowListQuery, merged: Stretch, home: Edge): boolean {
  if (list.reading && !findOutside(merged, list.reading[home])) return true
  const loaded = getRecords({ entries: list.showing, deleted: list.deleted }).map(({ sortKey }) => sortKey)
  return from !== undefined && isWithin(list, findSpan(list, loaded), from[0])
}

export function mergePage<Item>(
  list: WindowList<Item>,
  query: WindowListQuery,
  page: Page<Item>,
  home: Edge,
): WindowList<Item> {
  const replaces = query.point === 'replace'
  const extent = getExtent(list, query, page, home)
  const joined = replaces ? undefined : join(list, extent)
  const { checked, atStart, atEnd } = joined ?? extent

  const inPage = indexById(page.entries)
  const deleted = new Map(
    [...(joined ? list.deleted : []), ...(page.deleted ?? [])].map((record) => [record.id, record]),
  )
  // Where the checked stretch is the page's alone, it must hold no row that the page lacks, not even at its edges.
  const isGone = (entry: Entry) =>
    deleted.has(entry.id) || isInside(extent, entry) || (!joined && !findOutside(extent, entry.sortKey))
  const kept = list.showing.filter((entry) => inPage.has(entry.id) || (!replaces && (entry.isLocal || !isGone(entry))))
  const widened = { ...list, checked, atStart, atEnd, deleted: [...deleted.values()], outdated: false }
  const merged = unite(widened, kept, page.entries, query.from ? extent.toward : home)

  // Unchecked rows stay while the reader sees some, and the next pages check them. A page that is far from the reader takes
  // the place of the old rows at once, or they would stand next to each other as if nothing were missing.
  if (findUncheckedSide(merged) && isNearReader(list, query, merged, home)) return merged
  const isKept = ({ isLocal, sortKey }: Entry) => isLocal || !findOutside(merged, sortKey)
  const [unchecked, ...others] = merged.showing.filter((entry) => !isKept(entry))
  // The list's very first row would only blink: a page that continues from it lacks it, and the next one brings it back.
  const isFirstOfAll = list.atStart && others.length === 0 && unchecked?.id === query.from?.[1]
  return isFirstOfAll ? merged : withShowing(merged, merged.showing.filter(isKept))
}
