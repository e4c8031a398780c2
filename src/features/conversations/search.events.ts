// Searches the recent and the archived conversations together, by title.
import { type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { findSearchText, toEntryByLastMessage } from '../../state/org/conversationLists'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { defineList, fetchList, type ListFetch, withReply } from '../../state/windowList/addresses'
import { initialReverseWindowList } from '../../state/windowList/windowList'
import { fetchRowRecords, getPageQuery } from './feedQuery'

declare module '../../state/windowList/addresses' {
  interface Lists {
    'conversation-search': { args: [orgId: Uuid]; item: ParticipantFeedPost }
  }
}

declare module '../../core/events' {
  interface Events {
    'conversations/debounced-conversation-search': [orgId: Uuid, text: string]
    'conversations/conversation-search': [orgId: Uuid, text: string]
    'conversations/fetch-search-results': [orgId: Uuid, fetch: ListFetch]
    'mg-webui.modules.conversations.conversations-list.search.events/rx-conversation-search-results': [
      orgId: Uuid,
      fetchNumber: number,
      reply: { posts: ParticipantFeedPost[] },
    ]
    'conversations/reset-conversation-search': [orgId: Uuid]
  }
}

const typingPauseMs = 250
const rxResults = 'mg-webui.modules.conversations.conversations-list.search.events/rx-conversation-search-results'

defineList('conversation-search', {
  home: 'start',
  read: (state, [, orgId]) => findOrgState(state, orgId)?.conversationsSearchView.windowList,
  write: (state, [, orgId], windowList) =>
    updateOrgState(state, orgId, (org) => withBranch(org, 'conversationsSearchView', { windowList })),
  ask: ([, orgId], fetch) => ['conversations/fetch-search-results', orgId, fetch],
})

function searchAfterPause(orgId: Uuid, text: string): EffectsOnly {
  const key = 'conversations/conversation-search'
  return { dispatchDebounce: { key, event: [key, orgId, text], delay: typingPauseMs } }
}

function withNewSearch(state: State, orgId: Uuid, value: string | null): State {
  return updateOrgState(state, orgId, () => ({
    conversationsSearchView: { filter: { id: null, value }, windowList: initialReverseWindowList },
  }))
}

onEvent('conversations/debounced-conversation-search', (_, orgId, text) => searchAfterPause(orgId, text))

onEvent('conversations/conversation-search', ({ state }, orgId, text) => {
  const begun = withNewSearch(state, orgId, text)
  return text.trim() ? fetchList(begun, ['conversation-search', orgId], { point: 'replace' }) : { state: begun }
})

// The last keystrokes may still wait for their pause. A search for nothing takes their place.
onEvent('conversations/reset-conversation-search', ({ state }, orgId) => [
  { state: withNewSearch(state, orgId, null) },
  searchAfterPause(orgId, ''),
])

onEvent('conversations/fetch-search-results', ({ state }, orgId, fetch) => {
  const address = ['conversation-search', orgId] as const
  const userId = state.user.authUser?.id
  const q = findSearchText(findOrgState(state, orgId)?.conversationsSearchView)
  if (userId === undefined || q === undefined) return { dispatch: ['winlist/end-fetch', address, fetch.fetchNumber] }
  return {
    api: {
      operation: 'debounced-user-newsfeed',
      params: { orgId, userId, feedTag: 'messages', query: { ...getPageQuery(fetch), q, archived: 'both' } },
      ok: [rxResults, orgId, fetch.fetchNumber],
      fail: ['winlist/rx-failure', address, fetch.fetchNumber],
    },
  }
})

onEvent(rxResults, ({ state }, orgId, fetchNumber, { posts }) => [
  {
    state: withReply(state, ['conversation-search', orgId], { entries: posts.map(toEntryByLastMessage), fetchNumber }),
  },
  fetchRowRecords(orgId, posts),
])
