// A window list: the sorted, gapless stretch of a long list's records that is at hand, and the fetch that widens it.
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
  string,
  uuid,
} from '../../model/schema'
import { onlyInFiles, question, restarted, savedAs, storedEvent, unsaved } from '../spelling'

/** What all window lists share. */
export const WindowListsSchema = closedRecord({
  scrollOnNextUpdate: onlyInFiles(v.number()),
  lastFetchNumber: unsaved(integer, 0),
  /** Goes up whenever live changes may have been missed. A list that holds another number has to be fetched again. */
  streamNumber: unsaved(integer, 0),
  /** The number that came with the newest connection of the live stream, or with entering the org. */
  connectionNumber: unsaved(integer, 0),
})

export const SortKeySchema = v.union([string, integer, instant])
export type SortKey = Infer<typeof SortKeySchema>

const filt = v.nullable(string)

const WindowListQuerySchema = v.union([
  closedRecord({
    point: keywordOf(['start', 'end', 'init']),
    filt,
    from: v.strictTuple([v.nullable(SortKeySchema), v.nullable(string)]),
  }),
  closedRecord({
    point: keywordOf(['replace', 'init']),
    filt,
    section: savedAs('anchor', v.optional(string)),
    backTo: unsaved(v.optional(closedRecord({ id: string, sortKey: SortKeySchema }))),
  }),
])

/** `start` and `end` ask for what lies beyond that edge; `init` and `replace` for a first page. */
export type Point = Infer<typeof WindowListQuerySchema>['point']

export interface WindowListQuery {
  point: Point
  filt: string | null
  /** The entry to continue from. The page lies next to this entry and does not hold it. */
  from?: [sortKey: SortKey, id: string]
  /** A first page that does not reach back to this entry is dropped, and the list begins after the entry instead. */
  backTo?: Cursor | undefined
  /** The section to begin at. */
  section?: string
}

/** How the service pages a list that has its newest records first: by the id of the row to continue from. */
export function getNewestFirstCursor({ point, from }: WindowListQuery): { after?: string; before?: string } {
  if (!from) return {}
  return point === 'start' ? { after: from[1] } : { before: from[1] }
}

const ListSectionSchema = closedRecord({
  section: string,
  label: string,
  before: v.nullish(string),
  after: v.nullish(string),
})
export type ListSection = Infer<typeof ListSectionSchema>

export interface Entry<Item = unknown> {
  id: string
  /** Entries of the same section stand under one heading. */
  section: string | null
  sortKey: SortKey
  item: Item
  /**
   * No page of the service holds this row: it is the notice of a failed send, or an announcement that was confirmed and
   * stays in sight until the list is opened again. No fetch continues from it.
   */
  isLocal?: boolean | undefined
}

/** The part of a record that paging needs. */
export type Cursor = Pick<Entry, 'id' | 'sortKey'>

/** An end of the list, in the order of display. */
export type Edge = 'start' | 'end'

const SpanSchema = closedRecord({ start: SortKeySchema, end: SortKeySchema })

/** The sort keys of a first and a last row, in the order of display. */
export type Span = Infer<typeof SpanSchema>

const ReadingSchema = closedRecord({
  ...SpanSchema.entries,
  firstId: string,
  /** How many pixels the first row begins below the top of the view; negative when the row is cut off. */
  offset: v.number(),
  /** The list grows at its bottom, and the person is right there. */
  isAtNewest: v.optional(boolean),
})

/** The rows that a person has in view. */
export type Reading = Infer<typeof ReadingSchema>

const ListFieldsSchema = closedRecord({
  /** A first page has arrived. */
  initialised: question(boolean),
  sortDir: keywordOf(['normal', 'reverse']),
  contentHeight: onlyInFiles(v.nullable(integer)),
  inFlight: restarted(question(boolean), false),
  direction: v.nullish(keywordOf(['up', 'down'])),

  /** Pages have shown every record within this span. Live rows never widen it: a frame before them may be lost. */
  checked: unsaved(v.nullable(SpanSchema), null),
  /** The rows reach that edge of the service's list, so live rows beyond `checked` are taken in on that side. */
  atStart: question(boolean),
  atEnd: question(boolean),
  /** Deleted records that the service still sends. They have no row, but the next page may continue from one of them. */
  deleted: unsaved(v.array(closedRecord({ id: string, sortKey: SortKeySchema })), []),
  /** Live changes were missed. The rows stay on screen until they are fetched again, but none of them is trusted. */
  outdated: unsaved(boolean, true),
  /** The number that the list has taken note of; see `WindowListsSchema`. */
  streamNumber: unsaved(integer, 0),
  /** Kept when the list leaves the screen, so that Back finds the same rows. */
  reading: unsaved(v.nullable(ReadingSchema), null),

  /** The number of the newest fetch; replies to any other are ignored. */
  fetchNumber: unsaved(integer, 0),
  /** A change came during the fetch that cannot be applied to its page, because the row was not there to change. */
  hasMissedChange: unsaved(boolean, false),
  /** How many fetches in a row have failed. */
  failures: unsaved(integer, 0),
  /** The last failure was the service's refusal: what the list is of may be gone, or closed to the user. */
  isRefused: unsaved(boolean, false),
  /** The pause after the last failure is not over yet. */
  isPaused: unsaved(boolean, false),
})

export type WindowList<Item = unknown> = Infer<typeof ListFieldsSchema> & {
  showing: readonly Entry<Item>[]
  /** The fetch whose reply is awaited. */
  query: WindowListQuery | null
  /** A first page that was asked for and has not come. It outlasts failures, so that it can be asked for again. */
  owedQuery: WindowListQuery | null
  /** The live changes since the fetch began, by entry id; null is a removal. They are applied again after its page. */
  changedLive: Readonly<Record<string, Entry<Item> | null>>
}

interface EntryForm<Item extends Schema> {
  id?: Schema<string>
  section?: Schema<string | null>
  sortKey: Schema<SortKey>
  item: Item
}

/** Further fields of the lists of posts and of messages. */
export const savedListExtras = {
  feed: { index: onlyInFiles(v.optional(mapOf(uuid, integer))) },
  messages: {
    subscriptions: onlyInFiles(savedAs('winlist/subscriptions', restarted(v.optional(v.array(storedEvent))))),
    verticalBounds: onlyInFiles(v.nullish(closedRecord({ top: v.number(), bottom: v.number() }))),
    eventProcessingPaused: onlyInFiles(question(v.optional(boolean))),
  },
}

// @__NO_SIDE_EFFECTS__
export function windowListOf<Item extends Schema>(
  { section = v.nullable(string), ...form }: EntryForm<Item>,
  extras: Record<string, Schema> = {},
) {
  const entry = closedRecord({
    id: uuid,
    section: savedAs('anchor', section),
    ...form,
    isLocal: unsaved(v.optional(boolean)),
  })
  const query = restarted(v.nullable(WindowListQuerySchema), null)
  const list = closedRecord({
    ...ListFieldsSchema.entries,
    showing: v.array(entry),
    query,
    owedQuery: unsaved(v.unknown(), null),
    changedLive: unsaved(mapOf(string, v.nullable(entry)), {}),
    ...extras,
  })
  return list as unknown as Schema<WindowList<Infer<Item>>>
}

export const initialWindowList: WindowList<never> = {
  initialised: false,
  showing: [],
  sortDir: 'normal',
  contentHeight: null,
  query: null,
  inFlight: false,
  atStart: false,
  atEnd: false,
  checked: null,
  deleted: [],
  outdated: false,
  streamNumber: 0,
  reading: null,
  fetchNumber: 0,
  owedQuery: null,
  changedLive: {},
  hasMissedChange: false,
  failures: 0,
  isRefused: false,
  isPaused: false,
}

export const initialReverseWindowList: WindowList<never> = { ...initialWindowList, sortDir: 'reverse' }

export function toEntry<Item>(id: string, sortKey: SortKey, item: Item): Entry<Item> {
  return { id, section: null, sortKey, item }
}

/** The service refuses the list, and nothing is left to show of it. */
export function isUnavailable({ failures, isRefused, showing }: WindowList): boolean {
  return failures > 0 && isRefused && showing.length === 0
}

/** Without the rows that are our own. */
export function getServiceRows<Item>(list: WindowList<Item>): Entry<Item>[] {
  return list.showing.filter((entry) => !entry.isLocal)
}
