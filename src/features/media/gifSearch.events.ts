// Searching for a GIF and attaching it. Without a search text, the trending GIFs show.
import { onEvent, provideInput } from '../../core/events'
import { withBranch } from '../../core/values'
import { type Gif, type GifSearchResponse, toGifRef } from '../../model/files/gifs'
import type { Route } from '../../server/api.effects'
import { initialGifSearch, isTooShort } from '../../state/gifSearch'
import type { UploadTarget } from '../../state/org/uploads'
import { findTopView, isTopView, popView, pushView } from '../../state/viewStack'
import { defineList, fetchList, type ListFetch, withReply } from '../../state/windowList/addresses'
import { toEntry } from '../../state/windowList/windowList'

declare module '../../core/events' {
  interface Inputs {
    readonly windowWidth: number
  }
  interface Events {
    'giphy/show-search': [target: UploadTarget]
    'giphy/close-search': []
    'giphy/text-typed': [text: string]
    'giphy/query-changed': [text: string]
    'giphy/fetch-page': [fetch: ListFetch]
    'giphy/rx-search': [fetchNumber: number, offset: number, reply: GifSearchResponse]
    /** A second time, it takes the selection back. */
    'giphy/select': [gif: Gif]
    'giphy/add-gif-to-message': []
  }
}

declare module '../../state/windowList/addresses' {
  interface Lists {
    gifs: { args: []; item: Gif }
  }
}

const typingPauseMs = 300
const widestSmallWindow = 600

provideInput('windowWidth', () => window.innerWidth)

// A GIF's sort key is its position in the service's results, counted from 1: the offset of the page that follows it.
defineList('gifs', {
  home: 'start',
  ignoresStream: true,
  read: (state) => state.giphySearch.results.windowList,
  write: (state, _, windowList) =>
    withBranch(state, 'giphySearch', { results: { ...state.giphySearch.results, windowList } }),
  ask: (_, fetch) => ['giphy/fetch-page', fetch],
})

onEvent('giphy/show-search', ({ state }, target) => ({
  state: pushView({ ...state, giphySearch: initialGifSearch }, { view: 'giphy/search', pickingFor: target }),
}))

onEvent(
  'giphy/close-search',
  ({ state }) => isTopView(state, 'giphy/search') && { state: popView({ ...state, giphySearch: initialGifSearch }) },
)

// An emptied field shows the trending GIFs at once. It still goes through the timer, to call off a waiting search.
onEvent('giphy/text-typed', (_, text) => ({
  dispatchDebounce: { key: 'giphy', event: ['giphy/query-changed', text], delay: text === '' ? 0 : typingPauseMs },
}))

onEvent('giphy/query-changed', ({ state }, text) => {
  const query = text.trim() || null
  if (query === state.giphySearch.query || !isTopView(state, 'giphy/search')) return undefined
  return fetchList({ ...state, giphySearch: { ...initialGifSearch, query } }, ['gifs'], { point: 'replace' })
})

onEvent('giphy/fetch-page', ({ state, windowWidth }, { point, from, fetchNumber }) => {
  const { query } = state.giphySearch
  if (point === 'start' || isTooShort(query)) return { dispatch: ['winlist/end-fetch', ['gifs'], fetchNumber] }

  const offset = point === 'end' && from ? Number(from[0]) : 0
  const page = { offset, limit: windowWidth > widestSmallWindow ? 25 : 10 }
  const route: Route<GifSearchResponse> = {
    ok: ['giphy/rx-search', fetchNumber, offset],
    fail: ['winlist/rx-failure', ['gifs'], fetchNumber],
  }
  return query === null
    ? { api: { operation: 'trending-gifs', params: page, ...route } }
    : { api: { operation: 'search-for-gifs', params: { ...page, q: query }, ...route } }
})

onEvent('giphy/rx-search', ({ state }, fetchNumber, offset, { data, pagination }) => {
  const entries = data.map((gif, index) => toEntry(gif.id, offset + index + 1, gif))
  const isLast = offset + data.length >= pagination.total_count
  return { state: withReply(state, ['gifs'], { fetchNumber, entries, isLast }) }
})

onEvent('giphy/select', ({ state }, gif) => ({
  state: withBranch(state, 'giphySearch', {
    selectedItem: state.giphySearch.selectedItem?.id === gif.id ? undefined : gif,
  }),
}))

onEvent('giphy/add-gif-to-message', ({ state }) => {
  const gif = state.giphySearch.selectedItem
  const target = findTopView(state)?.pickingFor
  return (
    gif && [target && { dispatch: ['uploads/attach', target, toGifRef(gif)] }, { dispatch: ['giphy/close-search'] }]
  )
})
