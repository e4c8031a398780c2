// Searching people and groups. Each page of the directory has its own search, known by the page's depth in the stack.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { MemberEntry } from '../../model/api/directory'
import type { Uuid } from '../../model/schema'
import {
  findFilter,
  getInteractionMode,
  isDirectoryEntry,
  popDirectoryPages,
  withDirectoryPage,
} from '../../state/directoryPages'
import { findSelectedOrgState } from '../../state/org/orgState'
import { findTopView, isTopView } from '../../state/viewStack'
import { defineList, fetchList, withReply } from '../../state/windowList/addresses'
import { toEntry } from '../../state/windowList/windowList'
import { storeMembers, toRecipient } from './memberEntries'

export type SearchAddress = readonly ['directory-search', orgId: Uuid, depth: number]

declare module '../../state/windowList/addresses' {
  interface Lists {
    'directory-search': { args: [orgId: Uuid, depth: number]; item: MemberEntry }
  }
}

declare module '../../core/events' {
  interface Events {
    'directory/search': [orgId: Uuid, text: string]
    'directory/clear-search': [orgId: Uuid]
    'directory/directory-search-list-results': [address: SearchAddress, fetchNumber: number]
    'directory/ask-for-results': [address: SearchAddress, fetchNumber: number]
    'directory/rx-users-and-groups-to-winlist': [address: SearchAddress, fetchNumber: number, found: MemberEntry[]]
  }
}

const typingPauseMs = 250

/** An intersection is made of groups alone. */
export function canFindUsers(state: State): boolean {
  const mode = getInteractionMode(state)
  return mode === 'directory/selecting'
    ? findSelectedOrgState(state)?.directoryView.canSelectUsers === true
    : mode === 'directory/browsing'
}

defineList('directory-search', {
  home: 'start',
  ignoresStream: true,
  // A page can come to lie at another depth, where the reply to its search does not find it. Then the page searches again.
  read(state, [, , depth]) {
    const { searchResultsList: results, searchDepth } = state.viewStack[depth]?.directory ?? {}
    return results && (results.initialised || searchDepth === depth) ? results : undefined
  },
  write: (state, [, , depth], searchResultsList) =>
    withDirectoryPage(state, depth, { searchResultsList, searchDepth: depth }),
  ask: (address, { fetchNumber }) => ['directory/directory-search-list-results', address, fetchNumber],
})

onEvent('directory/search', ({ state }, orgId, text) => {
  if (!isDirectoryEntry(findTopView(state))) return undefined
  const depth = state.viewStack.length - 1
  const emptied = withDirectoryPage(state, depth, { filter: text, searchResultsList: null })
  return text.trim() ? fetchList(emptied, ['directory-search', orgId, depth], { point: 'replace' }) : { state: emptied }
})

onEvent('directory/clear-search', ({ state }, orgId) =>
  isTopView(state, 'directory/search-view') && isDirectoryEntry(state.viewStack.at(-2))
    ? { state: popDirectoryPages(state) }
    : { dispatch: ['directory/search', orgId, ''] },
)

// On a slow line, the replies to the first letters would hold up the one that counts.
onEvent('directory/directory-search-list-results', (_, address, fetchNumber) => ({
  dispatchDebounce: {
    key: String(address),
    event: ['directory/ask-for-results', address, fetchNumber],
    delay: typingPauseMs,
  },
}))

onEvent('directory/ask-for-results', ({ state }, address, fetchNumber) => {
  const [, orgId, depth] = address
  const q = findFilter(state.viewStack[depth])
  if (q === undefined) return { dispatch: ['winlist/end-fetch', address, fetchNumber] }
  return {
    api: {
      operation: 'find-org-users-and-groups',
      params: { orgId, q, only: canFindUsers(state) ? undefined : 'groups' },
      ok: ['directory/rx-users-and-groups-to-winlist', address, fetchNumber],
      fail: ['winlist/rx-failure', address, fetchNumber],
    },
  }
})

onEvent('directory/rx-users-and-groups-to-winlist', ({ state }, address, fetchNumber, found) => {
  const entries = found.map((member) => toEntry(toRecipient(member)[1], member[1].sort_name ?? '', member))
  const answered = withReply(state, address, { fetchNumber, entries, isLast: true })
  // The reply to an earlier text changes nothing, and its records are not worth storing.
  return answered !== state && [{ state: answered }, storeMembers(address[1], found)]
})
