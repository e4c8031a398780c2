// The user's feeds, the org's timelines, and the user's own settings for a timeline.
import {
  FeedPostsReplySchema,
  type FeedQuerySchema,
  TimelineFeedReplySchema,
  type TimelineParticipantBodySchema,
  TimelineReplySchema,
  type TimelinesByIdQuerySchema,
  TimelinesReplySchema,
  type UnfilteredFeedQuerySchema,
} from '../../model/api/feeds'
import type { TimelineUberKey } from '../../model/entities/keys'
import type { FeedTag } from '../../model/feeds/tags'
import {
  newTimelineParticipant,
  type Timeline,
  type TimelineParticipant,
  TimelineParticipantSchema,
} from '../../model/feeds/timeline'
import { findField, type Infer, type Sendable, type Uuid } from '../../model/schema'
import { path } from '../address'
import { acceptRefusal, one, oneOrNone, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type InOrg, type OfOrgUser, slowReplyTimeoutMs } from './params'

/** A cursor is a formatted time or the id of a post's conversation. */
type Cursors = { after?: string | undefined; before?: string | undefined }
type FeedQuery = Omit<Infer<typeof FeedQuerySchema>, keyof Cursors> & Cursors
type TimelineQuery = Omit<Infer<typeof UnfilteredFeedQuerySchema>, keyof Cursors> & Cursors

type OnTimeline = InOrg & { timelineIdOrTag: string }
type TagSearch = InOrg & { q: string; limit?: number; afterTag?: string; beforeTag?: string }

function getFeed({ feedTag, query, ...user }: OfOrgUser & { feedTag: FeedTag; query: FeedQuery }) {
  return request('GET', belowOrgUser(user, path`feed/${feedTag}`), {
    query,
    ...(query.q?.trim() && { timeout: slowReplyTimeoutMs }),
  }).then(pageIn('posts', FeedPostsReplySchema))
}

function getParticipantPath({ org_id, owner_type, owner_id, timeline_tag }: TimelineUberKey, userId: Uuid) {
  return path`orgs/${org_id}/timelines/${owner_type}/${owner_id}/${timeline_tag}/participants/${userId}`
}

const timelines = pageIn('timelines', TimelinesReplySchema)

export const feedOperations = {
  'user-newsfeed': getFeed,

  /** The same request under a name of its own, so that a search supersedes only other searches. */
  'debounced-user-newsfeed': getFeed,

  'get-user-newsfeed-timelines': ({ orgId }: InOrg) =>
    request('GET', path`orgs/${orgId}/newsfeed/timelines`).then((reply) => timelines(findField(reply, 'value'))),

  'get-timeline-posts': ({ orgId, timelineIdOrTag, query }: OnTimeline & { query: TimelineQuery }) =>
    request('GET', path`orgs/${orgId}/timelines/${timelineIdOrTag}/posts`, { query }).then(
      pageIn('posts', TimelineFeedReplySchema),
    ),

  'find-org-timeline': ({ orgId, timelineIdOrTag }: OnTimeline) =>
    request('GET', path`orgs/${orgId}/timelines/${timelineIdOrTag}`).then(one(TimelineReplySchema)),

  'find-org-timelines-by-tag': ({ orgId, q, limit = 10, afterTag, beforeTag }: TagSearch) =>
    request('GET', path`orgs/${orgId}/timelines-by-tag`, {
      query: { q, limit, 'after-tag': afterTag, 'before-tag': beforeTag },
    }).then(timelines),

  // The service knows this path only with its last slash.
  'find-timelines': ({ orgId, timelineIds }: InOrg & { timelineIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${orgId}/timelines/`, {
      body: { 'timeline-ids': timelineIds } satisfies Sendable<typeof TimelinesByIdQuerySchema>,
    }).then(timelines),

  /** Who has no record of their own has no settings. */
  'find-timeline-participant': ({ timeline, userId }: { timeline: Timeline; userId: Uuid }) =>
    request('GET', getParticipantPath(timeline, userId))
      .then(oneOrNone(TimelineParticipantSchema))
      .catch(acceptRefusal)
      .then((found) => found ?? newTimelineParticipant(timeline, userId)),

  'upsert-timeline-participant': ({
    timeline,
    participant,
  }: {
    timeline: TimelineUberKey
    participant: TimelineParticipant
  }) => {
    const { org_user_denorm, ...settings } = participant
    return request('POST', getParticipantPath(timeline, participant.participant_id), {
      body: { 'timeline-participant': settings } satisfies Sendable<typeof TimelineParticipantBodySchema>,
    }).then(one(TimelineParticipantSchema))
  },
}
