// A timeline with its owner, or the error that stands in its place; and a follower with the record it stands for.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { extend, selectFields } from '../derive'
import { listOrMap, TimelineUberKeyMapSchema, TimelineUberKeyVecSchema } from '../entities/keys'
import { GroupSchema, type PartialGroup, PartialGroupSchema } from '../groups/group'
import { type Org, OrgSchema } from '../people/org'
import { OrgUserSchema, type PartialOrgUser, PartialOrgUserSchema } from '../people/orgUser'
import { closedRecord, type Entries, findField, type Infer, keywordOf, oneOf, record, uuid, variantBy } from '../schema'
import { type Timeline, TimelineSchema } from './timeline'

// @__NO_SIDE_EFFECTS__
function timelineIdOrKey<E extends Entries>(more: E) {
  return oneOf((input) => (isObject(input) && 'id' in input ? 'id' : 'key'), {
    id: extend(record({ org_id: uuid, id: uuid }), more),
    key: extend(TimelineUberKeyMapSchema, more),
  })
}

export const TimelineIdOrUberKeySchema = listOrMap(TimelineUberKeyVecSchema, timelineIdOrKey({}))

export const TimelineWithOwnerSchema = oneOf((input) => findField(findField(input, 'timeline'), 'owner_type'), {
  org: record({ timeline: TimelineSchema, owner: OrgSchema }),
  group: record({ timeline: TimelineSchema, owner: GroupSchema }),
  user: record({ timeline: TimelineSchema, owner: OrgUserSchema }),
})

export const InvalidTimelineSchema = timelineIdOrKey({
  error: keywordOf(['mg-model.newsfeed.schema.decorated-timelines/no-such-timeline']),
})
export type InvalidTimeline = Infer<typeof InvalidTimelineSchema>

export const InvalidTimelineOwnerSchema = extend(TimelineUberKeyMapSchema, {
  timeline_id: uuid,
  error: keywordOf([
    'mg-model.newsfeed.schema.decorated-timelines/no-such-owner',
    'mg-model.newsfeed.schema.decorated-timelines/disabled-owner',
    'mg-model.newsfeed.schema.decorated-timelines/owner-timelines-disabled',
  ]),
})
export type InvalidTimelineOwner = Infer<typeof InvalidTimelineOwnerSchema>

function isInvalidTimeline(value: unknown): value is InvalidTimeline {
  return isObject(value) && 'error' in value && !('timeline_id' in value) && ('timeline_tag' in value || 'id' in value)
}

function isInvalidTimelineOwner(value: unknown): value is InvalidTimelineOwner {
  return isObject(value) && 'error' in value && 'timeline_id' in value && 'owner_id' in value
}

function chooseDecoration(input: unknown) {
  if (isInvalidTimeline(input)) return 'invalid'
  return isInvalidTimelineOwner(input) ? 'invalidOwner' : 'withOwner'
}

export const DecoratedTimelineSchema = oneOf(chooseDecoration, {
  invalid: InvalidTimelineSchema,
  invalidOwner: InvalidTimelineOwnerSchema,
  withOwner: TimelineWithOwnerSchema,
})
export type DecoratedTimeline = Infer<typeof DecoratedTimelineSchema>

const KeyAndIdSchema = extend(TimelineUberKeyMapSchema, { id: uuid })

export function getDecoratedTimelineUberKey(decorated: DecoratedTimeline): Partial<Infer<typeof KeyAndIdSchema>> {
  const isError = isInvalidTimeline(decorated) || isInvalidTimelineOwner(decorated)
  return selectFields(KeyAndIdSchema, isError ? decorated : decorated.timeline)
}

const FollowerSchema = closedRecord({ org_id: uuid, timeline_id: uuid, participant_id: uuid })

export const InterstitialTimelineParticipantSchema = variantBy('participant_type', {
  org: extend(FollowerSchema, { participant_type: v.literal('org'), participant_entity: OrgSchema }),
  group: extend(FollowerSchema, { participant_type: v.literal('group'), participant_entity: PartialGroupSchema }),
  user: extend(FollowerSchema, { participant_type: v.literal('user'), participant_entity: PartialOrgUserSchema }),
})
export type InterstitialTimelineParticipant = Infer<typeof InterstitialTimelineParticipantSchema>

export function toInterstitialTimelineParticipant(
  timeline: Pick<Timeline, 'id'>,
  [type, entity]: ['org', Org] | ['group', PartialGroup] | ['user', PartialOrgUser],
): InterstitialTimelineParticipant {
  const ids = (org_id: string, participant_id: string) => ({ org_id, timeline_id: timeline.id, participant_id })
  switch (type) {
    case 'org':
      return { ...ids(entity.id, entity.id), participant_type: type, participant_entity: entity }
    case 'group':
      return { ...ids(entity.org_id, entity.id), participant_type: type, participant_entity: entity }
    case 'user':
      return { ...ids(entity.org_id, entity.user_id), participant_type: type, participant_entity: entity }
  }
}
