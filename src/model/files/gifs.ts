// GIFs: the service's search for them, and the addresses of their files.
import * as v from 'valibot'
import { getSetting } from '../../core/settings'
import { type MediaRef, mediaSourceKey } from '../conversations/mediaRef'
import { extend } from '../derive'
import { type Infer, integer, keyword, record, string } from '../schema'
import { toPathSegment } from './videoLinks'

export const GifPaginationSchema = record({ total_count: integer, count: integer, offset: integer })

export const GifSchema = record({
  id: string,
  slug: v.optional(string),
  width: v.optional(integer),
  height: v.optional(integer),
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

const gifSource = 'giphy/id'

export function toGifRef({ id, width, height }: Gif): MediaRef {
  return { type: 'video', path: id, [mediaSourceKey]: gifSource, ...(width && height && { width, height }) }
}

export function isGifRef(ref: MediaRef): boolean {
  return ref.type === 'video' && ref[mediaSourceKey] === gifSource
}

const gifFiles = {
  thumbnail: '100_s.gif',
  still: '200_s.gif',
  preview: 'giphy-preview.mp4',
  small: '200w.mp4',
  large: 'giphy.mp4',
}
export type GifFormat = keyof typeof gifFiles

const mediaHostCount = 5

/** The id picks one of the numbered hosts, so that a GIF keeps its address and is not loaded again with each render. */
export function findGifUrl(id: string, format: GifFormat): string | undefined {
  const segment = toPathSegment(id)
  const hostNumber = id.charCodeAt(id.length - 1) % mediaHostCount
  const host = getSetting('giphy-media-url').replace('{0-4}', String(hostNumber))
  return segment && `${host}/media/${segment}/${gifFiles[format]}`
}
