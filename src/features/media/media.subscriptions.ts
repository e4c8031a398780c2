// What the GIF search and My Uploads show beside their lists.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isTooShort } from '../../state/gifSearch'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'giphy/query': () => string | null
    'giphy/selected-id': () => string | undefined
    'giphy/zero-search-results?': () => boolean
    /** The paths of what is attached to the message or post for which uploads are being picked. */
    'my-uploads/selected-paths': () => string[]
  }
}

defineSubscriptions({
  'giphy/query': ({ state }) => state.giphySearch.query,
  'giphy/selected-id': ({ state }) => state.giphySearch.selectedItem?.id,
  'giphy/zero-search-results?': ({ state }) => {
    const { query, results } = state.giphySearch
    return results.windowList.initialised && results.windowList.showing.length === 0 && !isTooShort(query)
  },
  'my-uploads/selected-paths': () => {
    const target = read('top-view')?.pickingFor
    return target ? read('uploads/attachments', target).refs.map((ref) => ref.path) : []
  },
})
