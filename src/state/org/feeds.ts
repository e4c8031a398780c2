// The news feed, the announcements, and the timelines that posts stand on.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import { toKey } from '../../core/json'
import { withFields } from '../../core/values'
import { type ParticipantFeedPost, ParticipantFeedPostSchema } from '../../model/feeds/feedPost'
import { FeedTagOrHashtagSchema, FeedTagSchema } from '../../model/feeds/tags'
import { OwnerTypeSchema, type Timeline, TimelineParticipantSchema, TimelineSchema } from '../../model/feeds/timeline'
import {
  closedRecord,
  dictOf,
  type Fields,
  findField,
  type Infer,
  instant,
  keywordOf,
  oneOf,
  setOf,
  string,
  type Uuid,
  uuid,
  uuidString,
} from '../../model/schema'
import { cachedOf } from '../cache'
import { savedInPart } from '../pruning'
import { compositeKey } from '../spelling'
import { updateItem } from '../windowList/merging'
import { type Entry, initialReverseWindowList, savedListExtras, toEntry, windowListOf } from '../windowList/windowList'

const posts = windowListOf({ sortKey: instant, item: ParticipantFeedPostSchema }, savedListExtras.feed)
const FeedViewSchema = closedRecord({ windowList: savedInPart('leading', 12, posts) })
const timelineIdOrTag = v.union([uuidString, FeedTagOrHashtagSchema])

const NewsfeedTitleSearchViewSchema = oneOf((input) => findField(input, 'context') ?? 'unstarted', {
  unstarted: closedRecord({ context: v.null(), filter: v.null(), contextData: v.null(), resultsList: posts }),
  feed: closedRecord({
    context: keywordOf(['feed']),
    filter: v.nullable(string),
    contextData: closedRecord({ feedTag: FeedTagSchema }),
    resultsList: posts,
  }),
  timeline: closedRecord({
    context: keywordOf(['timeline']),
    filter: v.nullable(string),
    contextData: closedRecord({ timelineIdOrTag: string }),
    resultsList: posts,
  }),
})

export const initialTitleSearch: Infer<typeof NewsfeedTitleSearchViewSchema> = {
  context: null,
  filter: null,
  contextData: null,
  resultsList: initialReverseWindowList,
}

export const feedBranches = {
  timelines: dictOf(uuid, cachedOf(TimelineSchema)),
  timelinesIndexByOwnerTag: dictOf(compositeKey(v.strictTuple([OwnerTypeSchema, uuid, FeedTagOrHashtagSchema])), uuid),
  timelineParticipants: dictOf(uuid, cachedOf(TimelineParticipantSchema)),
  /** The timelines that make up the user's news feed. */
  newsfeedTimelines: setOf(uuid),
  newsfeedView: FeedViewSchema,
  announcementsView: FeedViewSchema,
  unreadAnnouncementsView: FeedViewSchema,
  newsfeedTitleSearchView: NewsfeedTitleSearchViewSchema,
  timelineView: closedRecord({
    selectedTimelineIdOrTag: v.nullable(timelineIdOrTag),
    timelinePosts: dictOf(timelineIdOrTag, posts),
  }),
}

const initialFeed = { windowList: initialReverseWindowList }

export const initialFeedBranches: Fields<typeof feedBranches> = {
  timelines: Dict.empty(),
  timelinesIndexByOwnerTag: Dict.empty(),
  timelineParticipants: Dict.empty(),
  newsfeedTimelines: new Set(),
  newsfeedView: initialFeed,
  announcementsView: initialFeed,
  unreadAnnouncementsView: initialFeed,
  newsfeedTitleSearchView: initialTitleSearch,
  timelineView: { selectedTimelineIdOrTag: null, timelinePosts: Dict.empty() },
}

export function getOwnerTagKey(timeline: Pick<Timeline, 'owner_type' | 'owner_id' | 'timeline_tag'>): string {
  return toKey([timeline.owner_type, timeline.owner_id, timeline.timeline_tag])
}

export function toEntryByCreation(post: ParticipantFeedPost): Entry<ParticipantFeedPost> {
  return toEntry(post.conversation_id, post.conversation_created_at, post)
}

/** A tag names one of the org's own timelines. */
export function findTimeline(
  feeds: Pick<Fields<typeof feedBranches>, 'timelines' | 'timelinesIndexByOwnerTag'>,
  orgId: Uuid,
  idOrTag: string,
): Timeline | undefined {
  const key = getOwnerTagKey({ owner_type: 'org', owner_id: orgId, timeline_tag: idOrTag })
  return feeds.timelines.get(feeds.timelinesIndexByOwnerTag.get(key) ?? idOrTag)?.record
}

type Feeds = Fields<typeof feedBranches>

/** A post can stand in several lists at once. This changes it in all of them. */
export function updatePost(
  feeds: Feeds,
  conversationId: Uuid,
  change: (post: ParticipantFeedPost) => ParticipantFeedPost,
): Partial<Feeds> {
  const update = (list: Infer<typeof posts>) =>
    updateItem(list, (post) => post.conversation_id === conversationId, change)
  const updateView = (view: Feeds['newsfeedView']) => withFields(view, { windowList: update(view.windowList) })
  const { newsfeedTitleSearchView: search, timelineView } = feeds
  const { timelinePosts } = timelineView
  return {
    newsfeedView: updateView(feeds.newsfeedView),
    announcementsView: updateView(feeds.announcementsView),
    unreadAnnouncementsView: updateView(feeds.unreadAnnouncementsView),
    newsfeedTitleSearchView: withFields(search, { resultsList: update(search.resultsList) }),
    timelineView: withFields(timelineView, {
      timelinePosts: timelinePosts.with([...timelinePosts.entries()].map(([key, list]) => [key, update(list)])),
    }),
  }
}

export function findPost(feeds: Feeds | undefined, conversationId: Uuid): ParticipantFeedPost | undefined {
  if (!feeds) return undefined
  const lists = [
    feeds.newsfeedView.windowList,
    feeds.announcementsView.windowList,
    feeds.unreadAnnouncementsView.windowList,
    feeds.newsfeedTitleSearchView.resultsList,
    ...feeds.timelineView.timelinePosts.values(),
  ]
  return lists.flatMap(({ showing }) => showing).find(({ id }) => id === conversationId)?.item
}
