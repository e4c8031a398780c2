// The life of a window list's fetch: one at a time, each with a number that its reply must show.
import { isPresent, withFields } from '../../core/values'
import { mergeLive, missChange, removeEntries, withShowing } from './merging'
import { getRecords, mergePage, type Page } from './pages'
import {
  compareKeys,
  edges,
  findIndexFrom,
  findOutside,
  findSpan,
  findUncheckedSide,
  isBeyond,
  isWithin,
  reaches,
} from './stretch'
import {
  type Cursor,
  type Edge,
  type Entry,
  getServiceRows,
  type Point,
  type WindowList,
  type WindowListQuery,
} from './windowList'

export interface FetchOptions extends Partial<WindowListQuery> {
  point: WindowListQuery['point']
  /** Begins even while another fetch hangs, whose reply then no longer counts. */
  supersede?: boolean
  /** Without this, `init` fetches the rows around a reader who has scrolled away from the first page. */
  forgetsPlace?: boolean
}

export interface Reply<Item> extends Page<Item> {
  /**
   * The number of the fetch that the reply answers. A first page without one was asked for before there was a list, and is
   * shown only until a fetch has brought a newer one.
   */
  fetchNumber?: number | undefined
}

/** How many rows above the reader are fetched again too, so that scrolling up a little does not wait for a page. */
const rowsAboveReader = 5

const noFetch = { query: null, inFlight: false, changedLive: {}, hasMissedChange: false, direction: undefined }

/** For a fetch that brings no page. A change that was to come with the page is then still missing. */
function withoutFetch<Item>(list: WindowList<Item>): WindowList<Item> {
  return { ...list, ...noFetch, outdated: list.outdated || list.hasMissedChange }
}

const isOfService = ({ isLocal }: Entry) => !isLocal

function continueFrom({ sortKey, id }: Cursor, point: Point, filt: string | null): WindowListQuery {
  return { point, filt, from: [sortKey, id] }
}

/** The page that begins a little above the reader; undefined when the first page will do. */
function findQueryAtReader(list: WindowList, home: Edge, filt: string | null): WindowListQuery | undefined {
  if (!list.reading) return undefined
  const showing = getServiceRows(list)
  const index = findIndexFrom({ ...list, showing }, list.reading.start)
  const above = showing[Math.max(0, index - rowsAboveReader)]
  const seesFirstRow = home === 'start' && list.atStart && index === 0
  return above && !seesFirstRow ? continueFrom(above, 'end', filt) : undefined
}

/**
 * Whether the first page is on its way to an outdated list whose reader has scrolled on. It would take the place of the rows
 * in view, so the page around them is to be fetched instead.
 */
export function isLeftBehind(list: WindowList, home: Edge): boolean {
  const { outdated, query } = list
  return outdated && query?.point === 'init' && !query.from && findQueryAtReader(list, home, null) !== undefined
}

/**
 * Whether the page on its way may take old rows off the list: those that no page has confirmed since the live stream was lost,
 * but for the ones around the reader.
 */
export function isCatchingUp(list: WindowList): boolean {
  return list.inFlight && (list.outdated || findUncheckedSide(list) !== undefined)
}

/**
 * The last record on that side that pages have brought, deleted or not. Live rows are no cursors: the page next to the
 * last checked record also shows whether one was missed before them.
 */
function findOutermost(list: WindowList, edge: Edge): Cursor | undefined {
  const records: Cursor[] = [...getServiceRows(list), ...list.deleted]
  return records
    .filter(({ sortKey }) => isWithin(list, list.checked, sortKey))
    .sort((a, b) => compareKeys(list, a.sortKey, b.sortKey))
    .at(edge === 'start' ? 0 : -1)
}

function getQuery(list: WindowList, options: FetchOptions, home: Edge): WindowListQuery {
  const { point, filt = null, section, from, backTo } = options
  if (from) return { point, filt, from }
  if (section !== undefined) return { point, filt, section }
  if (point === 'replace') return { point, filt }
  // A first page that failed was to replace these rows. No page continues them: the first page is asked for again.
  if (point !== 'init' && list.owedQuery) return list.owedQuery
  if (point === 'init' || list.outdated) return findQueryAtReader(list, home, filt) ?? { point: 'init', filt, backTo }

  const outermost = findOutermost(list, point)
  return outermost ? continueFrom(outermost, point, filt) : { point: 'init', filt }
}

/** The list with the fetch under way; undefined when there is nothing to fetch now. The old rows stay on screen. */
export function startFetch<Item>(
  list: WindowList<Item>,
  options: FetchOptions,
  fetchNumber: number,
  home: Edge,
): WindowList<Item> | undefined {
  const { point, section, forgetsPlace, supersede } = options
  const isFirstPage = point === 'init' || point === 'replace'
  if (list.inFlight && !supersede) return undefined
  // New records turn up at the home edge, so it is worth asking there even when the list has reached it.
  if (!isFirstPage && point !== home && reaches(list, point) && !list.outdated) return undefined

  const goesElsewhere = isFirstPage && (point === 'replace' || forgetsPlace || section !== undefined)
  const idle = withoutFetch(list)
  const placed = goesElsewhere ? { ...idle, reading: null } : idle
  const query = getQuery(placed, options, home)
  const owesFirstPage = list.owedQuery?.point === 'init' && !list.owedQuery.from
  const owedQuery = query.point === 'init' || query.point === 'replace' ? query : list.owedQuery
  return {
    ...placed,
    direction: list.direction,
    inFlight: true,
    isPaused: false,
    // If this fetch fails or is superseded, no other page may join the rows that it was to replace. And a reader who has
    // left the first page since it was owed gets the page around them, which does not tell what has changed on the first.
    outdated: placed.outdated || query.point === 'replace' || (owesFirstPage && query.from !== undefined),
    query,
    owedQuery,
    fetchNumber,
  }
}

/**
 * What a list on screen must fetch next, given the edges at which the reader waits for more rows. Asked again after
 * every change, which is all it takes to fill the window, to retry, and to catch up after a lost stream.
 */
export function findNeededFetch(list: WindowList, waitingAt: readonly Edge[]): FetchOptions | undefined {
  if (list.inFlight || list.isPaused) return undefined
  if (list.owedQuery) return list.owedQuery
  if (!list.initialised || list.outdated) return { point: 'init' }
  // Old rows that no page has confirmed may still stand at an edge. The next page on that side confirms or drops them.
  const isUnchecked = (edge: Edge) => {
    const outermost = edge === 'start' ? list.showing.find(isOfService) : list.showing.findLast(isOfService)
    return outermost && findOutside(list, outermost.sortKey) === edge
  }
  const point = findUncheckedSide(list) ?? edges.find(isUnchecked) ?? waitingAt.find((edge) => !reaches(list, edge))
  return point && { point }
}

export function isSuperseded(list: WindowList, fetchNumber: number | undefined): boolean {
  return fetchNumber !== undefined && (fetchNumber !== list.fetchNumber || !list.query)
}

function finishFetch<Item>(list: WindowList<Item>): WindowList<Item> {
  return { ...list, ...noFetch, initialised: true, owedQuery: null, failures: 0, isPaused: false }
}

export function takeReply<Item>(list: WindowList<Item>, reply: Reply<Item>, home: Edge): WindowList<Item> {
  const isEarly = reply.fetchNumber === undefined
  if (isEarly ? list.initialised : isSuperseded(list, reply.fetchNumber)) return list
  const query: WindowListQuery = (!isEarly && list.query) || { point: 'replace', filt: null }
  const { backTo, filt } = query
  const records = getRecords(reply)
  if (backTo && records.length > 0 && records.every(({ sortKey }) => isBeyond(list, home, sortKey, backTo.sortKey))) {
    return { ...withoutFetch(list), owedQuery: continueFrom(backTo, 'init', filt) }
  }
  const page = mergePage(list, query, reply, home)
  const merged = isEarly ? page : finishFetch(page)

  const { changedLive, hasMissedChange } = list
  const removedIds = Object.keys(changedLive).filter((id) => changedLive[id] === null)
  const changed = Object.values(changedLive).filter(isPresent)
  const current = changed.length > 0 ? mergeLive(merged, changed, home) : merged
  return withFields(removedIds.length > 0 ? removeEntries(current, removedIds) : current, { outdated: hasMissedChange })
}

/** The owner has no page to give. The rows stay as they are, and the list asks for no more in that direction. */
export function endFetch<Item>(list: WindowList<Item>): WindowList<Item> {
  const point = list.outdated ? undefined : list.query?.point
  const keys = getServiceRows(list).map(({ sortKey }) => sortKey)
  return {
    ...finishFetch(list),
    outdated: list.hasMissedChange,
    checked: findSpan(list, keys),
    atStart: list.atStart || point !== 'end',
    atEnd: list.atEnd || point !== 'start',
  }
}

export function failFetch<Item>(list: WindowList<Item>, isRefused = false): WindowList<Item> {
  return { ...withoutFetch(list), failures: list.failures + 1, isRefused, isPaused: true }
}

/** The service no longer has the list, or not for this user. What is remembered of it goes too. */
export function withoutRecords<Item>(list: WindowList<Item>): WindowList<Item> {
  return withShowing(
    list,
    list.showing.filter(({ isLocal }) => isLocal),
  )
}

/** The service no longer knows the row that the fetch was to continue from, so the list starts over at its home. */
export function withoutCursor<Item>(list: WindowList<Item>): WindowList<Item> {
  return { ...list, outdated: true, reading: null, owedQuery: { point: 'init', filt: list.query?.filt ?? null } }
}

/** The live stream was lost. A page that is on its way may be from before the loss, so its reply no longer counts. */
export function withLostStream<Item>(list: WindowList<Item>, streamNumber: number): WindowList<Item> {
  return { ...list, ...noFetch, outdated: true, isPaused: false, streamNumber }
}

/**
 * A page on its way is shown first. Were it dropped, a busy conversation could keep every page from arriving. And a list
 * that has failed waits for the end of its pause, or each frame would have a service in trouble asked again.
 */
export function withDoubt<Item>(list: WindowList<Item>): WindowList<Item> {
  return list.query ? missChange(list) : withFields(list, { outdated: true })
}

/** Only the first page can have changed, so the rows after it stay. But a reader who is among them needs no first page. */
export function withOutdatedStart<Item>(list: WindowList<Item>): WindowList<Item> {
  if (list.query || findQueryAtReader(list, 'start', null)) return withDoubt(list)
  return { ...list, owedQuery: { point: 'init', filt: null } }
}
