// A timeline, on which posts are published, and those who follow it.
import * as v from 'valibot'
import { ParticipantTypeSchema } from '../conversations/kinds'
import { entityRecord } from '../entities/entityRecord'
import { MutePreferencesSchema } from '../notifications/mute'
import { OrgUserDenormSchema } from '../people/orgUser'
import { closedRecord, findField, type Infer, oneOf, record, string, type Uuid, uuid } from '../schema'
import { FeedTagOrHashtagSchema } from './tags'

export const OwnerTypeSchema = v.picklist(['org', 'group', 'user'])
export type OwnerType = Infer<typeof OwnerTypeSchema>

export const TimelineVisibilitySchema = v.picklist(['public', 'group', 'owner'])
const TimelinePostingSchema = v.picklist(['public', 'system', 'owner', 'group'])

export const TimelineSchema = entityRecord('mg-model.newsfeed.entities/Timelines', {
  org_id: uuid,
  id: uuid,
  owner_type: OwnerTypeSchema,
  owner_id: uuid,
  timeline_tag: FeedTagOrHashtagSchema,
  name: string,
  visibility: v.nullish(TimelineVisibilitySchema),
  posting: v.nullish(TimelinePostingSchema),
})
export type Timeline = Infer<typeof TimelineSchema>

export const TaggedTimelineSchema = record({ id: uuid, timeline_tag: FeedTagOrHashtagSchema })

/** How a post names the timeline it goes to: by the timeline's owner. */
export const TimelineReferenceSchema = oneOf((input) => (findField(input, 'type') === 'org' ? 'org' : 'member'), {
  org: closedRecord({ type: v.literal('org') }),
  member: closedRecord({ type: v.picklist(['group', 'user']), id: uuid }),
})
export type TimelineReference = Infer<typeof TimelineReferenceSchema>

export const TimelineParticipantSchema = entityRecord('mg-model.newsfeed.entities/TimelineParticipants', {
  org_id: uuid,
  timeline_id: uuid,
  participant_type: ParticipantTypeSchema,
  participant_id: uuid,
  org_user_denorm: v.nullish(OrgUserDenormSchema),
  mute: v.optional(MutePreferencesSchema),
})
export type TimelineParticipant = Infer<typeof TimelineParticipantSchema>

/** Somebody without any settings for the timeline. */
export function newTimelineParticipant(
  { org_id, id: timeline_id }: Timeline,
  participant_id: Uuid,
): TimelineParticipant {
  return { org_id, timeline_id, participant_type: 'user', participant_id }
}

export function isHashtagTimeline({ timeline_tag }: Pick<Timeline, 'timeline_tag'>): boolean {
  return timeline_tag.startsWith('#')
}

/** `ownerName` is the name of the group or the person that owns the timeline. */
export function describeTimeline({ owner_type, timeline_tag: tag }: Timeline, ownerName = ''): string {
  const owner = { org: 'Company Wide', group: ownerName, user: ownerName && `${ownerName}’s` }[owner_type]
  const kind = tag === 'news' ? 'News' : tag === 'authored' ? 'Posts' : `Posts Tagged ‘${tag}’`
  return `${owner} ${kind}`.trim()
}
