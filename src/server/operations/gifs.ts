// Searching for GIFs.
import { GifSearchResponseSchema } from '../../model/files/gifs'
import { path } from '../address'
import { pageIn } from '../replies'
import { request } from '../transport'

type Page = { limit?: number | undefined; offset?: number | undefined }

const gifs = pageIn('data', GifSearchResponseSchema)

export const gifOperations = {
  'search-for-gifs': ({ q, limit, offset }: Page & { q: string }) =>
    request('GET', path`gifs/search`, { query: { q, limit, offset } }).then(gifs),

  'trending-gifs': ({ limit, offset }: Page) =>
    request('GET', path`gifs/trending`, { query: { limit, offset } }).then(gifs),
}
