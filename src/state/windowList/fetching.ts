// The life of a window list's fetch: one at a time, each with a number that its reply must show.
import { withFields } from '../../core/values'
import { type Edge, type MergeRules, mergePage } from './merging'
import { defaultWindowList, type Entry, getNonSkippable, type WindowList, type WindowListQuery } from './windowList'

export interface FetchOptions extends Partial<WindowListQuery> {
  point: WindowListQuery['point']
  /** Begins even while another fetch hangs, whose reply then no longer counts. */
  supersede?: boolean
}

export interface Reply<Item> {
  /** Of the fetch that it answers. A reply that never had one replaces what is shown. */
  fetchNumber?: number
  entries: readonly Entry<Item>[]
  overridePoint?: WindowListQuery['point']
  /** The service has nothing beyond this first page. */
  isAll?: boolean
}

/** The list with the fetch under way; undefined when there is nothing to fetch now. */
export function startFetch<Item>(
  list: WindowList<Item>,
  options: FetchOptions,
  fetchNumber: number,
): WindowList<Item> | undefined {
  const { point, filt = null, anchor, from } = options
  if (list.inFlight && !options.supersede) return undefined
  const begun = { inFlight: true, fetchNumber, changedLive: defaultWindowList.changedLive }

  const isEdge = point === 'start' || point === 'end'
  if (isEdge && list.showing.length > 0 && filt === null) {
    if (point === 'start' ? list.atStart : list.atEnd) return undefined
    const outermost = getNonSkippable(list).at(point === 'start' ? 0 : -1)
    const query = { point, filt, from: from ?? [outermost?.sortKey ?? null, outermost?.id ?? null] }
    return { ...list, ...begun, query } as WindowList<Item>
  }

  // The old rows stay on screen until the result is there. An edge with nothing to continue from is a first page.
  const { showing, sortDir } = list
  const query = { point: isEdge && !from ? 'init' : point, filt, ...(from ? { from } : anchor && { anchor }) } as const
  return { ...defaultWindowList, showing, sortDir, ...begun, query }
}

export function endFetch<Item>(list: WindowList<Item>): WindowList<Item> {
  const { query, inFlight, changedLive } = defaultWindowList
  return withFields(list, { query, inFlight, changedLive, direction: undefined })
}

export function isSuperseded(list: WindowList, fetchNumber: number | undefined): boolean {
  return fetchNumber !== undefined && (fetchNumber !== list.fetchNumber || !list.query)
}

export function takeReply<Item>(list: WindowList<Item>, reply: Reply<Item>, rules: MergeRules<Item>): WindowList<Item> {
  if (isSuperseded(list, reply.fetchNumber)) return list
  const query = reply.fetchNumber === undefined ? null : list.query
  const point = reply.overridePoint ?? query?.point ?? 'replace'
  const beginsAtHome = !query?.from && query?.anchor === undefined
  const reaches: Edge[] = beginsAtHome ? (reply.isAll ? ['start', 'end'] : [rules.home]) : []
  const merged = mergePage(list, { point, entries: reply.entries, reaches }, rules)
  return endFetch(withFields(merged, { initialised: list.initialised || point === 'init' }))
}
