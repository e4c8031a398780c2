// Listing feeds and timelines, and following a timeline.
import * as v from 'valibot'
import { extend, omit, partial } from '../derive'
import { ParticipantFeedPostSchema } from '../feeds/feedPost'
import { FeedTagOrHashtagSchema } from '../feeds/tags'
import { TimelineParticipantSchema, TimelineSchema } from '../feeds/timeline'
import { boolean, type Infer, integer, keywordOf, nonEmptyString, record, string, uuid, uuidOrInstant } from '../schema'

export const FeedQuerySchema = partial(
  record({
    limit: v.pipe(integer, v.minValue(1)),
    after: uuidOrInstant,
    before: uuidOrInstant,
    'no-shift': boolean,
    sort: keywordOf(['last-message-time', 'created-at']),
    read: keywordOf(['yes', 'no', 'both']),
    archived: keywordOf(['yes', 'no', 'both']),
    q: v.nullable(string),
  }),
)

export const UnfilteredFeedQuerySchema = omit(FeedQuerySchema, ['read', 'archived'])

export const TimelineSearchQuerySchema = record({
  q: nonEmptyString,
  limit: v.optional(integer),
  'after-tag': v.nullish(FeedTagOrHashtagSchema),
  'before-tag': v.nullish(FeedTagOrHashtagSchema),
})

export const TimelinesByIdQuerySchema = record({ 'timeline-ids': v.array(uuid) })

export const TimelineParticipantBodySchema = record({ 'timeline-participant': TimelineParticipantSchema })

export const FeedPostsReplySchema = record({ posts: v.array(ParticipantFeedPostSchema) })
export type FeedPostsReply = Infer<typeof FeedPostsReplySchema>

export const TimelineFeedReplySchema = extend(FeedPostsReplySchema, {
  'timeline-participant': TimelineParticipantSchema,
})
export type TimelineFeedReply = Infer<typeof TimelineFeedReplySchema>

export const TimelineReplySchema = record({ timeline: TimelineSchema })
export const TimelinesReplySchema = record({ timelines: v.array(TimelineSchema) })
