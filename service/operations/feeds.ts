// The feeds of posts and of chats, the timelines, and what somebody mutes of a timeline.
import {
  FeedQuerySchema,
  TimelineParticipantBodySchema,
  TimelineSearchQuerySchema,
  TimelinesByIdQuerySchema,
} from '../../src/model/api/feeds'
import { type FeedTag, FeedTagSchema } from '../../src/model/feeds/tags'
import type { Timeline } from '../../src/model/feeds/timeline'
import { findDisplayName } from '../../src/model/people/names'
import { canViewOrgTimeline } from '../../src/model/permissions/check'
import { type Data, findOrgUser, getSeats, type Seat } from '../data'
import { check, refuse } from '../http'
import { isFoundBy } from '../names'
import { getPage, getPageByNames } from '../paging'
import { inEnvelope, inOrg, type OrgCall } from '../routing'
import { getLastMessageTime } from '../threads'
import {
  ensureAuthoredTimeline,
  getFeedTags,
  getTimelineParticipant,
  isFollowing,
  isInAudience,
  isOnTimeline,
} from '../timelines'
import { toFeedPost } from '../views'

function passes(filter: string | undefined, flag: boolean | null | undefined): boolean {
  // Without a filter everything passes. With 'yes' a set flag passes ('yes' is not 'no') and an
  // unset one fails, and with 'no' it is the other way round. A flag that is null or undefined
  // counts as unset.
  return filter !== (flag ? 'no' : 'yes')
}

/** A private chat has no title of its own: it is found by the other person's name. */
function getTitle(data: Data, { thread, participant }: Seat): string | null {
  const { org_id, name, participant_ids } = thread.conversation
  if (!participant_ids) return name
  // For Ann's seat in the chat of Ann and Ben this gives Ben. In a chat with oneself there is no
  // other id, so one's own name becomes the title.
  const otherId = [...participant_ids].find((id) => id !== participant.participant_id) ?? participant.participant_id
  // Somebody who is not found in the org is treated as a person without a name, and the title
  // becomes null.
  return findDisplayName(findOrgUser(data, org_id, otherId) ?? {}) ?? null
}

/**
 * Shared by the feeds and the timelines. The caller decides through `isInFeed` which posts belong,
 * and the filters, the search and the page come from the query. A timeline passes no tag.
 */
function getPosts({ data, orgUser, query }: OrgCall, isInFeed: (seat: Seat) => boolean, tag?: FeedTag) {
  const { limit = 10, sort, archived, read, q, ...cursors } = query(FeedQuerySchema)
  // The caller's own seats, so a thread in which they have none can neither appear nor serve as a
  // cursor.
  const seats = getSeats(data, orgUser)
  // Used both for the order and for turning a post id into a time. The two must agree, or a next
  // page would start at the wrong place when sorting by the last message.
  const getTime = ({ thread }: Seat) =>
    sort === 'last-message-time' ? getLastMessageTime(thread) : thread.conversation.created_at
  // A cursor is a time, or the id of a post, which may have left this feed since.
  const [after, before] = [cursors.after, cursors.before].map((cursor) =>
    typeof cursor === 'string'
      ? getTime(seats.find(({ thread }) => thread.conversation.id === cursor) ?? refuse(404, 'No such post'))
      : cursor,
  )
  const wanted = seats.filter(
    (seat) =>
      isInFeed(seat) &&
      passes(archived, seat.participant.archived) &&
      passes(read, seat.participant.participant_read) &&
      (!q || isFoundBy(q, getTitle(data, seat))),
  )
  return getPage(wanted, getTime, { limit, after, before }).map((seat) => toFeedPost(data, seat, tag))
}

function findTimelines({ data, org }: OrgCall, isWanted: (timeline: Timeline) => boolean): Timeline[] {
  return data.timelines.filter((timeline) => timeline.org_id === org.id && isWanted(timeline))
}

/** By its id or its tag; by its tag and its owner where the path names one. */
function getTimeline(call: OrgCall): Timeline {
  // Where the path names no owner, a tag means the timeline that the org itself owns. An id
  // matches whoever the owner is.
  const { timeline: idOrTag, ownerId = call.org.id } = call.params
  const [timeline] = findTimelines(
    call,
    ({ id, owner_id, timeline_tag }) => id === idOrTag || (timeline_tag === idOrTag && owner_id === ownerId),
  )
  return timeline ?? refuse(404, 'No such timeline')
}

function requireNews({ orgUser }: OrgCall): void {
  if (!canViewOrgTimeline(orgUser)) refuse(403, 'Not permitted to see the news')
}

export const feedRoutes = inOrg({
  'GET org-users/:me/feed/:tag'(call) {
    const tag = check(FeedTagSchema, call.params.tag)
    if (tag !== 'messages') requireNews(call)
    // Both are needed: the thread has to carry the tag, and the person has to belong to its
    // audience. The chats under 'messages' do not ask for the right to see news.
    const isInFeed = (seat: Seat) => getFeedTags(seat.thread).includes(tag) && isInAudience(call.data, seat)
    return { posts: getPosts(call, isInFeed, tag) }
  },

  'GET newsfeed/timelines'(call) {
    requireNews(call)
    // The result is not used. What counts is its effect on the data, so it has to run before the
    // timelines are looked up on the next line.
    ensureAuthoredTimeline(call.data, call.orgUser)
    return inEnvelope(call, { timelines: findTimelines(call, (timeline) => isFollowing(call.data, call.me, timeline)) })
  },

  'POST timelines/'(call) {
    const ids = call.body(TimelinesByIdQuerySchema)['timeline-ids']
    // Ids that are unknown or belong to another org are left out, and the order is that of the
    // stored list, not of the request.
    return { timelines: findTimelines(call, ({ id }) => ids.includes(id)) }
  },

  'GET timelines-by-tag'(call) {
    const { q, limit = 10, 'after-tag': after, 'before-tag': before } = call.query(TimelineSearchQuerySchema)
    // 'Safety' and '#safety' both become '#safety'. Only one leading sign is dropped, and an empty
    // search leaves '#', which matches every tag that begins with it.
    const start = `#${q.replace(/^#/, '').toLowerCase()}`
    const found = findTimelines(call, ({ timeline_tag }) => timeline_tag.toLowerCase().startsWith(start))
    const page = { limit, 'after-name': after, 'before-name': before }
    // The cursors hold only a tag, so the id half of the key is left empty.
    return { timelines: getPageByNames(found, ({ timeline_tag }) => [timeline_tag, ''], page) }
  },

  'GET timelines/:timeline': (call) => ({ timeline: getTimeline(call) }),

  'GET timelines/:timeline/posts'(call) {
    requireNews(call)
    const timeline = getTimeline(call)
    // Posts that were deleted are dropped here. The participant goes along so that the client
    // learns in the same reply what is muted.
    return {
      posts: getPosts(call, ({ thread }) => isOnTimeline(thread, timeline) && !thread.conversation.deleted_at),
      'timeline-participant': getTimelineParticipant(call.data, call.me, timeline),
    }
  },

  'GET timelines/:ownerType/:ownerId/:timeline/participants/:me': (call) =>
    getTimelineParticipant(call.data, call.me, getTimeline(call)),

  'POST timelines/:ownerType/:ownerId/:timeline/participants/:me'(call) {
    const { data, me, body } = call
    const known = getTimelineParticipant(data, me, getTimeline(call))
    // A body without `mute` clears what was muted. The record is copied, so `known` stays as it
    // was and can still be recognized on the next line.
    const changed = { ...known, mute: body(TimelineParticipantBodySchema)['timeline-participant'].mute ?? {} }
    // Replaces by identity: a stored record is taken out and its changed copy goes to the end. If
    // `known` was not in the list, nothing is taken out and the copy is simply added.
    data.timelineParticipants = [...data.timelineParticipants.filter((other) => other !== known), changed]
    return changed
  },
})
