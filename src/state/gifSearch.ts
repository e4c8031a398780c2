// The search for a GIF to attach.
import * as v from 'valibot'
import { GifPaginationSchema, GifSchema } from '../model/files/gifs'
import { closedRecord, type Infer, integer, record, string } from '../model/schema'
import { onlyInFiles } from './spelling'
import { initialWindowList, windowListOf } from './windowList/windowList'

export const GifSearchSchema = closedRecord({
  queryId: onlyInFiles(v.optional(string)),
  query: v.nullable(string),
  selectedItem: v.optional(GifSchema),
  results: record({
    windowList: windowListOf({ id: string, sortKey: integer, item: GifSchema }, { query: v.unknown() }),
    pagination: onlyInFiles(v.nullable(GifPaginationSchema)),
  }),
})

export const initialGifSearch: Infer<typeof GifSearchSchema> = {
  query: null,
  results: { windowList: initialWindowList, pagination: null },
}

/** One or two letters are not searched for. No text at all stands for the trending GIFs. */
export function isTooShort(query: string | null): boolean {
  return query !== null && query.length < 3
}
