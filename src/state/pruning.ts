// Records expire and long lists are cut when the state is saved. Marks on their schemas say when, and how short.
// `saving/savedState.ts` decides which records are saved at all.
import * as v from 'valibot'
import { Dict } from '../core/dict'
import { isObject, withFields } from '../core/values'
import { dayInMs } from '../model/dates'
import { closedRecord, type Entries, type Infer, instant, integer, type Schema } from '../model/schema'
import { savedAs } from './spelling'
import type { WindowList } from './windowList/windowList'

export const PersistenceInfoSchema = closedRecord({
  lastUpdated: savedAs('mg-webui.db.persistence/last-updated', instant),
  maxDays: savedAs('mg-webui.db.persistence/max-days', v.optional(integer)),
})
export type PersistenceInfo = Infer<typeof PersistenceInfoSchema>

/** Marks the `info` field of a dictionary's items. An item whose `lastUpdated` is over `maxDays` old is not saved. */
// @__NO_SIDE_EFFECTS__
export function infoMark<S extends Schema<PersistenceInfo | undefined>>(schema: S): S {
  return savedAs('mg-webui.db.persistence/info', schema)
}

export interface PersistencePartial {
  maxItems: number
  whichEnd: 'leading' | 'trailing'
}

/** Marks a window list of which only the first or last entries are saved. The file notes that beside the list. */
// @__NO_SIDE_EFFECTS__
export function savedInPart<S extends Schema<WindowList>>(
  whichEnd: PersistencePartial['whichEnd'],
  maxItems: number,
  list: S,
): S {
  return { ...list, partial: { maxItems, whichEnd } }
}

export function stampLastUpdated<T extends { info?: PersistenceInfo | undefined }>(marked: T, now: Date): T {
  return { ...marked, info: { ...marked.info, lastUpdated: now } }
}

function hasExpired({ info }: { info?: PersistenceInfo | undefined }, now: Date): boolean {
  return info !== undefined && info.lastUpdated.getTime() < now.getTime() - (info.maxDays ?? 4) * dayInMs
}

function cut(list: WindowList, { maxItems, whichEnd }: PersistencePartial): WindowList {
  // A restored list could not tell our own rows from the service's.
  const rows = list.showing.filter(({ isLocal }) => !isLocal)
  const showing = whichEnd === 'leading' ? rows.slice(0, maxItems) : rows.slice(-maxItems)
  const lostEdge = whichEnd === 'leading' ? { atEnd: false } : { atStart: false }
  return { ...list, showing, inFlight: false, ...(showing.length < rows.length && lostEdge) }
}

type Walked = Schema & { partial?: PersistencePartial; entries?: Entries; value?: Walked }

/** The value as it is saved: without expired items, and with the marked lists cut short. */
export function pruneByMarks<T>(schema: Schema<T>, value: T, now: Date): T {
  const { partial, entries, value: itemSchema } = schema as Walked
  if (partial) return cut(value as WindowList, partial) as T
  if (value instanceof Dict && itemSchema) {
    const isMarked = itemSchema.entries?.info !== undefined
    const prune = (item: object) =>
      isMarked && hasExpired(item, now) ? undefined : pruneByMarks(itemSchema, item, now)
    return value.with([...value.entries()].map(([key, item]) => [key, prune(item)])) as T
  }
  if (!isObject(value)) return value
  const fields = Object.entries(value).map(([key, item]) => {
    const field = entries?.[key] ?? itemSchema
    return [key, field ? pruneByMarks(field, item, now) : item]
  })
  return withFields(value, Object.fromEntries(fields))
}
