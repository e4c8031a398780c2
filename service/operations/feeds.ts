// The feeds of chats, news and announcements, and the timelines.
import * as v from 'valibot'
import { type FeedTag, FeedTagSchema } from '../../src/model/feeds/tags'
import type { Timeline, TimelineParticipant } from '../../src/model/feeds/timeline'
import { record, string, uuid, uuidOrInstant } from '../../src/model/schema'
import { getSeats, type Seat, type Thread } from '../data'
import { check, refuse } from '../http'
import { isFoundBy } from '../names'
import { getPage, limitText } from '../paging'
import { inEnvelope, inOrg, type OrgCall } from '../routing'
import { getFeedTags, getLastMessageTime, getTaggedTimelines, toFeedPost } from '../threads'

const yesOrNo = v.optional(v.picklist(['yes', 'no', 'both']))

const FeedQuerySchema = record({
  limit: limitText,
  after: v.optional(uuidOrInstant),
  before: v.optional(uuidOrInstant),
  sort: v.optional(v.picklist(['last-message-time', 'created-at'])),
  archived: yesOrNo,
  read: yesOrNo,
  q: v.optional(string),
})

function passes(filter: string | undefined, flag: boolean | null | undefined): boolean {
  return filter !== (flag ? 'no' : 'yes')
}

function getPosts({ data, orgUser, query }: OrgCall, isInFeed: (thread: Thread) => boolean, tag?: FeedTag) {
  const { limit = 10, sort, archived, read, q, ...cursors } = query(FeedQuerySchema)
  const seats = getSeats(data, orgUser)
  const getTime = ({ thread }: Seat) =>
    sort === 'last-message-time' ? getLastMessageTime(thread) : thread.conversation.created_at
  // A cursor is a time, or the id of a post, which may have left this feed since.
  const [after, before] = [cursors.after, cursors.before].map((cursor) =>
    typeof cursor === 'string'
      ? getTime(seats.find(({ thread }) => thread.conversation.id === cursor) ?? refuse(404, 'No such post'))
      : cursor,
  )
  const wanted = seats.filter(
    ({ thread, participant }) =>
      isInFeed(thread) &&
      passes(archived, participant.archived) &&
      passes(read, participant.participant_read) &&
      isFoundBy(q, thread.conversation.name),
  )
  return getPage(wanted, getTime, { limit, after, before }).map((seat) => toFeedPost(data, seat, tag))
}

function findTimelines({ data, org }: OrgCall, isWanted: (timeline: Timeline) => boolean): Timeline[] {
  return data.timelines.filter((timeline) => timeline.org_id === org.id && isWanted(timeline))
}

/** By its id or its tag; by its tag and its owner where the path names one. */
function getTimeline(call: OrgCall): Timeline {
  const { timeline: idOrTag, ownerId = call.org.id } = call.params
  const [timeline] = findTimelines(
    call,
    ({ id, owner_id, timeline_tag }) => id === idOrTag || (timeline_tag === idOrTag && owner_id === ownerId),
  )
  return timeline ?? refuse(404, 'No such timeline')
}

function getTimelineParticipant(call: OrgCall): TimelineParticipant {
  const { org_id, id } = getTimeline(call)
  return { org_id, timeline_id: id, participant_type: 'user', participant_id: call.me, mute: {} }
}

export const feedRoutes = inOrg({
  'GET org-users/:me/feed/:tag'(call) {
    const tag = check(FeedTagSchema, call.params.tag)
    return { posts: getPosts(call, (thread) => getFeedTags(thread).includes(tag), tag) }
  },

  'GET newsfeed/timelines': (call) =>
    inEnvelope(call, { timelines: findTimelines(call, ({ timeline_tag }) => timeline_tag === 'news') }),

  'POST timelines/'(call) {
    const ids = call.body(record({ 'timeline-ids': v.array(uuid) }))['timeline-ids']
    return { timelines: findTimelines(call, ({ id }) => ids.includes(id)) }
  },

  'GET timelines/:timeline': (call) => ({ timeline: getTimeline(call) }),
  'GET timelines/:ownerType/:ownerId/:timeline/participants/:me': getTimelineParticipant,

  'GET timelines/:timeline/posts'(call) {
    const timeline = getTimeline(call)
    const isOnTimeline = (thread: Thread) =>
      thread.conversation.timeline_ids?.includes(timeline.id) ||
      getTaggedTimelines(call.data, thread).includes(timeline)
    return { posts: getPosts(call, isOnTimeline), 'timeline-participant': getTimelineParticipant(call) }
  },
})
