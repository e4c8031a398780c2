// Puts a new or changed post into every list that it belongs to, and takes a deleted post out of all of them.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { getPostSummary, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { FeedTag } from '../../model/feeds/tags'
import type { Uuid } from '../../model/schema'
import { findTimeline, toEntryByCreation } from '../../state/org/feeds'
import { findOrgState, type OrgState } from '../../state/org/orgState'
import { findList, updateList, withLiveEntries } from '../../state/windowList/addresses'
import { removeEntries, updateEntries } from '../../state/windowList/merging'
import { getLoadedLists, type PostList } from './postLists'

declare module '../../core/events' {
  interface Events {
    /** `feedTags` names the user's feeds that hold the post. */
    'newsfeed/rx-live-post': [post: ParticipantFeedPost, feedTags: readonly FeedTag[]]
    'newsfeed/remove-post': [orgId: Uuid, conversationId: Uuid]
  }
}

function isOnTimeline(org: OrgState, post: ParticipantFeedPost, idOrTag: string): boolean {
  const { conversation, 'tagged-timelines': tagged = [] } = getPostSummary(post)
  const timeline = findTimeline(org, post.org_id, idOrTag)
  if (timeline?.timeline_tag === 'authored' && timeline.owner_id === post.conversation_creator_id) return true
  const names = [...(conversation?.timeline_ids ?? []), ...tagged.flatMap(({ id, timeline_tag }) => [id, timeline_tag])]
  return names.includes(timeline?.id ?? idOrTag)
}

/** Only the service knows what a search finds, so no post joins the results by itself. */
function belongsIn(list: PostList, org: OrgState, post: ParticipantFeedPost, feedTags: readonly FeedTag[]): boolean {
  if (list[0] === 'timeline') return isOnTimeline(org, post, list[2])
  if (list[0] === 'post-search') return false
  if (list[2] === 'unread-announcements') return feedTags.includes('announcements') && !post.participant_read
  return feedTags.includes(list[2])
}

/** A live copy may lack the views, and may be older than the user's own look at the post. */
function keepViews(post: ParticipantFeedPost, shown: ParticipantFeedPost): ParticipantFeedPost {
  const count = post['view-count'] ?? shown['view-count']
  return {
    ...post,
    ...(count !== undefined && { 'view-count': count }),
    ...(shown['seen?'] && { 'seen?': true, 'view-count': Math.max(1, count ?? 0) }),
  }
}

function withLivePost(state: State, list: PostList, post: ParticipantFeedPost, belongs: boolean): State {
  const shown = findList(state, list)?.showing.find(({ id }) => id === post.conversation_id)?.item
  const entry = toEntryByCreation(shown ? keepViews(post, shown) : post)
  if (belongs) return withLiveEntries(state, list, [entry])
  if (!shown) return state
  // A confirmed announcement stays among the unread ones until that list is opened again, so that no row jumps away.
  const isConfirmed = list[0] === 'feed' && list[2] === 'unread-announcements' && post.participant_read
  return updateList(state, list, (posts) => updateEntries(posts, [isConfirmed ? { ...entry, skip: true } : entry]))
}

onEvent('newsfeed/rx-live-post', ({ state }, post, feedTags) => {
  const orgId = post.org_id
  const org = findOrgState(state, orgId)
  // Another org's lists are fetched when it is entered.
  if (!org || orgId !== state.selectedOrgId) return undefined
  return {
    state: getLoadedLists(org, orgId).reduce(
      (changed, list) => withLivePost(changed, list, post, belongsIn(list, org, post, feedTags)),
      state,
    ),
    dispatch: ['newsfeed/fetch-feed-post-related-records', orgId, [post]],
  }
})

onEvent('newsfeed/remove-post', ({ state }, orgId, conversationId) => {
  const org = findOrgState(state, orgId)
  const remove = (changed: State, list: PostList) =>
    updateList(changed, list, (posts) => removeEntries(posts, [conversationId]))
  return org && { state: getLoadedLists(org, orgId).reduce(remove, state) }
})
