// Searching for GIFs.
import {
  type GifSearchParamsSchema,
  GifSearchResponseSchema,
  type TrendingGifsParamsSchema,
} from '../../model/files/gifs'
import type { Infer } from '../../model/schema'
import { path } from '../address'
import { pageIn } from '../replies'
import { request } from '../transport'

const gifs = pageIn('data', GifSearchResponseSchema)

export const gifOperations = {
  'search-for-gifs': ({ q, limit, offset }: Infer<typeof GifSearchParamsSchema>) =>
    request('GET', path`gifs/search`, { query: { q, limit, offset } }).then(gifs),

  'trending-gifs': ({ limit, offset }: Infer<typeof TrendingGifsParamsSchema>) =>
    request('GET', path`gifs/trending`, { query: { limit, offset } }).then(gifs),
}
