// An entry of a person's activity list: a conversation created, a message, or a reaction to either.
import * as v from 'valibot'
import { ConversationTypeSchema } from '../conversations/kinds'
import { ReplyToSchema } from '../conversations/message'
import { extend, pick } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { boolean, type Infer, instant, record, string, taggedPair, uuid } from '../schema'
import { NotificationObjectTypeSchema } from './objectTypes'

/** An entry only tells whether there are any. Refusing an unreadable one would refuse the whole page. */
const UncheckedMediaRefsSchema = v.array(string)

const ConversationDetailsSchema = record({
  conversation_id: uuid,
  conversation_creator_id: v.nullable(uuid),
  conversation_name: v.nullable(string),
  conversation_type: ConversationTypeSchema,
  conversation_object_type: NotificationObjectTypeSchema,
  conversation_media_ref: v.nullish(UncheckedMediaRefsSchema),
  author_id: uuid,
})

const MessageDetailsSchema = extend(ConversationDetailsSchema, {
  message_id: uuid,
  message_type: string,
  message_body: v.nullable(string),
  message_media_ref: v.nullable(UncheckedMediaRefsSchema),
  message_time: instant,
  message_reply_to: v.optional(ReplyToSchema),
})

const ActivityDetailsSchema = taggedPair(string, {
  'conversation-created': ConversationDetailsSchema,
  message: MessageDetailsSchema,
  reaction: extend(ConversationDetailsSchema, { reaction_tag: string }),
  'message-reaction': extend(MessageDetailsSchema, { reaction_tag: string }),
})
export type ActivityDetails = Infer<typeof ActivityDetailsSchema>

export const OrgUserActivityEntrySchema = entityRecord('mg-model.org-users.activity.entities/OrgUserActivityEntries', {
  org_id: uuid,
  user_id: uuid,
  notification_timeuuid: uuid,
  notification_time: instant,
  conversation_id: uuid,
  message_id: v.nullable(uuid),
  read: boolean,
  muted: boolean,
  has_badge: boolean,
  details: ActivityDetailsSchema,
})
export type OrgUserActivityEntry = Infer<typeof OrgUserActivityEntrySchema>

export const ActivityKeySchema = pick(OrgUserActivityEntrySchema, [
  'org_id',
  'user_id',
  'conversation_id',
  'message_id',
  'notification_timeuuid',
])
export type ActivityKey = Infer<typeof ActivityKeySchema>
