// A window list: the sorted, gapless run of a long list's records that is at hand, and the fetch that widens it.
import * as v from 'valibot'
import {
  boolean,
  closedRecord,
  type Infer,
  instant,
  integer,
  keywordOf,
  mapOf,
  type Schema,
  setOf,
  string,
  uuid,
} from '../../model/schema'
import { question, savedAs, unsaved } from '../spelling'

export const SortKeySchema = v.union([string, integer, instant])
export type SortKey = Infer<typeof SortKeySchema>

const filt = v.nullable(string)

export const WindowListQuerySchema = v.union([
  closedRecord({
    point: keywordOf(['start', 'end', 'init']),
    filt,
    from: v.strictTuple([v.nullable(SortKeySchema), v.nullable(uuid)]),
  }),
  closedRecord({ point: keywordOf(['replace', 'init']), filt, anchor: v.optional(string) }),
])

/** `start` and `end` ask for what lies beyond that edge; `init` and `replace` for a first page. */
export type Point = Infer<typeof WindowListQuerySchema>['point']

export interface WindowListQuery {
  point: Point
  filt: string | null
  /** The entry to continue from; two nulls when there is none. */
  from?: [sortKey: SortKey | null, id: string | null]
  /** The section to begin at. */
  anchor?: string
}

export const WindowListAnchorSchema = closedRecord({
  anchor: string,
  label: string,
  before: v.nullish(string),
  after: v.nullish(string),
})
export type WindowListAnchor = Infer<typeof WindowListAnchorSchema>

export interface Entry<Item = unknown> {
  id: string
  /** The section that it belongs to. */
  anchor: string | null
  sortKey: SortKey
  item: Item
  /** Shown, but not the service's: no fetch continues from it. */
  skip?: boolean | undefined
  /** It arrived by itself, so no page vouches that nothing is missing before it. */
  source?: 'stream' | undefined
}

const ListFieldsSchema = closedRecord({
  initialised: question(boolean),
  sortDir: keywordOf(['normal', 'reverse']),
  /** Saved files hold it; the views measure for themselves. */
  contentHeight: v.nullable(integer),
  inFlight: question(boolean),
  atStart: question(boolean),
  atEnd: question(boolean),
  direction: v.nullish(keywordOf(['up', 'down'])),
  /** The number of the newest fetch; replies to any other are ignored. */
  fetchNumber: unsaved(integer, 0),
  /** The entries that came, went or changed live since that fetch began, of which its reply knows less than we do. */
  changedLive: unsaved(setOf(string), new Set()),
})

export type WindowList<Item = unknown> = Infer<typeof ListFieldsSchema> & {
  showing: readonly Entry<Item>[]
  query: WindowListQuery | null
}

interface EntryForm<Item extends Schema> {
  id?: Schema<string>
  anchor?: Schema<string | null>
  sortKey: Schema<SortKey>
  item: Item
}

/** What saved files may hold beside a list. This client works them out afresh. */
export const savedListExtras = {
  feed: { index: v.optional(mapOf(uuid, integer)) },
  messages: {
    subscriptions: savedAs('winlist/subscriptions', v.optional(v.array(v.array(v.unknown())))),
    verticalBounds: v.nullish(closedRecord({ top: v.number(), bottom: v.number() })),
    eventProcessingPaused: question(v.optional(boolean)),
  },
}

// @__NO_SIDE_EFFECTS__
export function windowListOf<Item extends Schema>(form: EntryForm<Item>, extras: Record<string, Schema> = {}) {
  const entry = closedRecord({
    id: uuid,
    anchor: v.nullable(string),
    ...form,
    skip: unsaved(v.optional(boolean)),
    source: unsaved(v.optional(v.literal('stream'))),
  })
  const query = v.nullable(WindowListQuerySchema)
  const list = closedRecord({ ...ListFieldsSchema.entries, showing: v.array(entry), query, ...extras })
  return list as unknown as Schema<WindowList<Infer<Item>>>
}

export const defaultWindowList: WindowList<never> = {
  initialised: false,
  showing: [],
  sortDir: 'normal',
  contentHeight: null,
  query: null,
  inFlight: false,
  atStart: false,
  atEnd: false,
  fetchNumber: 0,
  changedLive: new Set(),
}

export const defaultReverseWindowList: WindowList<never> = { ...defaultWindowList, sortDir: 'reverse' }

export function toEntry<Item>(id: string, sortKey: SortKey, item: Item): Entry<Item> {
  return { id, anchor: null, sortKey, item }
}

export function getNonSkippable<Item>(list: WindowList<Item>): Entry<Item>[] {
  return list.showing.filter((entry) => !entry.skip)
}

/**
 * Where a gap may hide: between the newest fetched entry and the newest that arrived by itself. Undefined when the
 * newest entry was fetched, or none was.
 */
export function findStreamBounds<Item>(
  list: WindowList<Item>,
): { fetched: Entry<Item>; live: Entry<Item> } | undefined {
  const newestFirst = list.sortDir === 'reverse' ? getNonSkippable(list) : getNonSkippable(list).reverse()
  const live = newestFirst[0]
  const fetched = newestFirst.find((entry) => entry.source !== 'stream')
  return live && fetched && live !== fetched ? { fetched, live } : undefined
}
