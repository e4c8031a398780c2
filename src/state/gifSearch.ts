// The search for a GIF to attach.
import * as v from 'valibot'
import { GifPaginationSchema } from '../model/files/gifs'
import { anyMap, closedRecord, type Infer, integer, record, string } from '../model/schema'
import { defaultWindowList, windowListOf } from './windowList/windowList'

export const GifSearchSchema = closedRecord({
  queryId: v.optional(string),
  query: v.nullable(string),
  selectedItem: v.optional(anyMap),
  results: record({
    windowList: windowListOf({ id: string, sortKey: integer, item: v.unknown() }, { query: v.unknown() }),
    pagination: v.nullable(GifPaginationSchema),
  }),
})

export const defaultGifSearch: Infer<typeof GifSearchSchema> = {
  query: null,
  results: { windowList: defaultWindowList, pagination: null },
}
