// The service's search for GIFs.
import * as v from 'valibot'
import { extend } from '../derive'
import { type Infer, instant, integer, keyword, mapOf, record, string } from '../schema'

export const GifPaginationSchema = record({ total_count: integer, count: integer, offset: integer })

const RenditionSchema = record({ url: v.optional(string), width: v.optional(string), height: v.optional(string) })

export const GifSchema = record({
  id: string,
  slug: v.optional(string),
  width: v.optional(integer),
  height: v.optional(integer),
  import_datetime: v.optional(instant),
  images: v.optional(mapOf(keyword, RenditionSchema)),
})
export type Gif = Infer<typeof GifSchema>

export const GifSearchResponseSchema = record({
  format: keyword,
  pagination: GifPaginationSchema,
  data: v.array(GifSchema),
})
export type GifSearchResponse = Infer<typeof GifSearchResponseSchema>

export const TrendingGifsParamsSchema = record({
  limit: v.optional(integer),
  offset: v.optional(integer),
  rating: v.optional(string),
})
export const GifSearchParamsSchema = extend(TrendingGifsParamsSchema, { q: string })
