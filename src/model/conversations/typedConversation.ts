// Reference only: what each kind of conversation must look like, beyond what all of them share.
import * as v from 'valibot'
import { extend } from '../derive'
import {
  emptyList,
  emptySet,
  nonEmptyListOf,
  nonEmptyString,
  oneOf,
  parse,
  record,
  setOf,
  string,
  uuid,
} from '../schema'
import { ConversationSchema } from './conversation'
import { editableConversationTypes, getConversationTypeKeyword } from './kinds'
import { ImageMediaRefSchema } from './mediaRef'

export const PrivateConversationSchema = extend(ConversationSchema, {
  type: v.literal('private'),
  participant_ids: v.pipe(
    setOf(uuid),
    v.check((ids) => ids.size <= 2, 'private-conv-exceeds-two-participants'),
  ),
  name: v.nullish(v.literal('')),
  media_ref: v.nullish(emptyList),
  timeline_ids: v.optional(emptyList),
})

export const GroupConversationSchema = extend(ConversationSchema, {
  type: v.picklist(editableConversationTypes),
  name: nonEmptyString,
  media_ref: v.nullish(v.strictTuple([ImageMediaRefSchema])),
  participant_ids: v.optional(emptySet),
  timeline_ids: v.optional(emptyList),
})

export const TimelineConversationSchema = extend(ConversationSchema, {
  type: v.literal('group'),
  timeline_ids: v.strictTuple([uuid]),
  participant_ids: v.optional(emptySet),
})

export const NewsPostConversationSchema = extend(ConversationSchema, {
  type: v.picklist(['news-post', 'announcement']),
  timeline_ids: nonEmptyListOf(uuid),
  participant_ids: v.optional(emptySet),
})

export const AnnouncementConversationSchema = extend(NewsPostConversationSchema, { type: v.literal('announcement') })

const ClassifiableSchema = record({ type: string, timeline_ids: v.nullish(v.array(string)) })

function classify(input: unknown) {
  const parsed = parse(ClassifiableSchema, input)
  return parsed.ok ? getConversationTypeKeyword(parsed.value) : 'conversation.type/unknown'
}

export const TypedConversationSchema = oneOf(classify, {
  'conversation.type/private': PrivateConversationSchema,
  'conversation.type/group': GroupConversationSchema,
  'conversation.type/timeline': TimelineConversationSchema,
  'conversation.type/news-post': NewsPostConversationSchema,
  'conversation.type/announcement': AnnouncementConversationSchema,
  'conversation.type/unknown': v.never('conversation.type/unknown'),
})
