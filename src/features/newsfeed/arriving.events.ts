// Puts a new or changed post into every list that it belongs to, and takes a deleted post out of all of them.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { getPostSummary, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { FeedTag } from '../../model/feeds/tags'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findPost, findTimeline, toEntryByCreation } from '../../state/org/feeds'
import { findOrgState, type OrgState } from '../../state/org/orgState'
import { findList, updateList, withLiveEntries } from '../../state/windowList/addresses'
import { withDoubt } from '../../state/windowList/fetching'
import { missChange, removeEntries, updateEntries } from '../../state/windowList/merging'
import { getLoadedLists, type PostList } from './postLists'

declare module '../../core/events' {
  interface Events {
    /** `feedTags` names the user's feeds that hold the post. */
    'newsfeed/rx-live-post': [post: ParticipantFeedPost, feedTags: readonly FeedTag[]]
    'newsfeed/show-post-as-read': [orgId: Uuid, conversationId: Uuid]
    /** What is shown of the post may be wrong, or it may be a new one. The lists that hold it are fetched again. */
    'newsfeed/doubt-post': [orgId: Uuid, conversationId: Uuid]
    'newsfeed/remove-post': [orgId: Uuid, conversationId: Uuid]
  }
}

function isOnTimeline(org: OrgState, post: ParticipantFeedPost, idOrTag: string): boolean {
  const { conversation = findRecord(org.conversations, post.conversation_id), 'tagged-timelines': tagged = [] } =
    getPostSummary(post)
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

function findShown(state: State, list: PostList, conversationId: Uuid): ParticipantFeedPost | undefined {
  return findList(state, list)?.showing.find(({ id }) => id === conversationId)?.item
}

function withoutPost(state: State, list: PostList, conversationId: Uuid): State {
  return updateList(state, list, (posts) => removeEntries(posts, [conversationId]))
}

/** Changes the post where it stands. */
function withChangedPost(state: State, list: PostList, post: ParticipantFeedPost): State {
  const entry = toEntryByCreation(post)
  // A confirmed announcement stays among the unread ones until that list is opened again, so that no row jumps away.
  const isConfirmed = list[0] === 'feed' && list[2] === 'unread-announcements' && post.participant_read
  return updateList(state, list, (posts) => updateEntries(posts, [isConfirmed ? { ...entry, isLocal: true } : entry]))
}

function withLivePost(
  state: State,
  list: PostList,
  live: ParticipantFeedPost,
  belongs: (post: ParticipantFeedPost) => boolean,
): State {
  const shown = findShown(state, list, live.conversation_id)
  // The comments of a deleted post can still be changed, and their frames carry the post.
  if (!shown && getPostSummary(live).conversation?.deleted_at_timeuuid) return state
  const post = shown ? keepViews(live, shown) : live
  if (belongs(post)) return withLiveEntries(state, list, [toEntryByCreation(post)])
  // The page of a search or a timeline may be on its way, with the post as it was before.
  if (!shown) return list[0] === 'feed' ? state : updateList(state, list, missChange)
  const changed = withChangedPost(state, list, post)
  if (list[0] !== 'timeline' || !belongs(shown)) return changed
  // A frame need not name the post's hashtags, so their absence counts only when the text has changed. Where the text is
  // left out too, only the service can tell.
  const [before, now] = [shown, post].map((copy) => getPostSummary(copy).conversation)
  if (!before || !now) return updateList(changed, list, withDoubt)
  return before.name === now.name ? changed : withoutPost(state, list, post.conversation_id)
}

onEvent('newsfeed/rx-live-post', ({ state }, live, feedTags) => {
  const orgId = live.org_id
  const org = findOrgState(state, orgId)
  // Another org's lists are fetched when it is entered.
  if (!org || orgId !== state.selectedOrgId) return undefined
  // Nothing makes a post unread again, so a frame that says so is from before the confirmation.
  const post = findPost(org, live.conversation_id)?.participant_read ? { ...live, participant_read: true } : live
  return {
    state: getLoadedLists(org, orgId).reduce(
      (changed, list) => withLivePost(changed, list, post, (copy) => belongsIn(list, org, copy, feedTags)),
      state,
    ),
    dispatch: ['newsfeed/fetch-feed-post-related-records', orgId, [post]],
  }
})

onEvent('newsfeed/show-post-as-read', ({ state }, orgId, conversationId) => {
  const org = findOrgState(state, orgId)
  function markRead(changed: State, list: PostList): State {
    const shown = findShown(changed, list, conversationId)
    if (!shown) return updateList(changed, list, missChange)
    return withChangedPost(changed, list, { ...shown, participant_read: true })
  }
  return org && { state: getLoadedLists(org, orgId).reduce(markRead, state) }
})

onEvent('newsfeed/doubt-post', ({ state }, orgId, conversationId) => {
  const org = findOrgState(state, orgId)
  const lists = org ? getLoadedLists(org, orgId) : []
  const holds = (list: PostList) => findShown(state, list, conversationId) !== undefined
  // A page that is on its way may bring the post as it was before.
  const mayHold = (list: PostList) => holds(list) || !!findList(state, list)?.query
  return {
    dispatchAll: lists.filter(lists.some(holds) ? mayHold : () => true).map((list) => ['winlist/mark-outdated', list]),
  }
})

onEvent('newsfeed/remove-post', ({ state }, orgId, conversationId) => {
  const org = findOrgState(state, orgId)
  const remove = (changed: State, list: PostList) => withoutPost(changed, list, conversationId)
  return org && { state: getLoadedLists(org, orgId).reduce(remove, state) }
})
