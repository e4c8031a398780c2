// The lists that show posts: the three feeds, each timeline that was opened, and the results of a search.
import { isEqual, withBranch } from '../../core/values'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { findOrgState, type OrgState, updateOrgState } from '../../state/org/orgState'
import { defineList, type ListAddress } from '../../state/windowList/addresses'
import type { WindowList } from '../../state/windowList/windowList'

const feedBranches = {
  news: 'newsfeedView',
  announcements: 'announcementsView',
  'unread-announcements': 'unreadAnnouncementsView',
} as const

export type FeedName = keyof typeof feedBranches
export const feedNames = Object.keys(feedBranches) as FeedName[]

/** Where the service takes posts from. */
type PostSource = { feedTag: 'news' | 'announcements' } | { timelineIdOrTag: string }

declare module '../../state/windowList/addresses' {
  interface Lists {
    feed: { args: [orgId: Uuid, feed: FeedName]; item: ParticipantFeedPost }
    timeline: { args: [orgId: Uuid, timelineIdOrTag: string]; item: ParticipantFeedPost }
    'post-search': { args: [orgId: Uuid, source: PostSource, text: string]; item: ParticipantFeedPost }
  }
}

export type PostList = Extract<ListAddress, readonly ['feed' | 'timeline' | 'post-search', ...unknown[]]>

export function getSource([kind, , which]: PostList): PostSource {
  if (kind === 'feed') return { feedTag: which === 'news' ? 'news' : 'announcements' }
  return kind === 'timeline' ? { timelineIdOrTag: which } : which
}

/** Every list of the org that may hold posts. */
export function getLoadedLists(org: OrgState, orgId: Uuid): PostList[] {
  const { contextData, filter } = org.newsfeedTitleSearchView
  return [
    ...feedNames.map((feed): PostList => ['feed', orgId, feed]),
    ...[...org.timelineView.timelinePosts.keys()].map((idOrTag): PostList => ['timeline', orgId, idOrTag]),
    ...(filter === null ? [] : [['post-search', orgId, contextData as PostSource, filter] as const]),
  ]
}

function newestFirst(list: WindowList<ParticipantFeedPost>): WindowList<ParticipantFeedPost> {
  return list.sortDir === 'reverse' ? list : { ...list, sortDir: 'reverse' }
}

defineList('feed', {
  home: 'start',
  read: (state, [, orgId, feed]) => findOrgState(state, orgId)?.[feedBranches[feed]].windowList,
  write: (state, [, orgId, feed], windowList) =>
    updateOrgState(state, orgId, (org) => withBranch(org, feedBranches[feed], { windowList })),
  ask: (list, fetch) => ['newsfeed/recent-posts-query', list, fetch],
})

defineList('timeline', {
  home: 'start',
  read: (state, [, orgId, idOrTag]) => findOrgState(state, orgId)?.timelineView.timelinePosts.get(idOrTag),
  write: (state, [, orgId, idOrTag], list) =>
    updateOrgState(state, orgId, (org) =>
      withBranch(org, 'timelineView', {
        timelinePosts: org.timelineView.timelinePosts.set(idOrTag, newestFirst(list)),
      }),
    ),
  ask: (list, fetch) => ['newsfeed/recent-posts-query', list, fetch],
})

// An org keeps the results of one search. The text is part of the address, so the list of an earlier text is gone as
// soon as the next one is fetched, and a late reply finds no list to go into.
defineList('post-search', {
  home: 'start',
  read(state, [, orgId, source, text]) {
    const search = findOrgState(state, orgId)?.newsfeedTitleSearchView
    return search?.filter === text && isEqual(search.contextData, source) ? search.resultsList : undefined
  },
  write(state, [, orgId, source, filter], list) {
    const results = { filter, resultsList: newestFirst(list) }
    return updateOrgState(state, orgId, () => ({
      newsfeedTitleSearchView:
        'feedTag' in source
          ? { ...results, context: 'feed', contextData: source }
          : { ...results, context: 'timeline', contextData: source },
    }))
  },
  ask: (list, fetch) => ['newsfeed/recent-posts-query', list, fetch],
})
