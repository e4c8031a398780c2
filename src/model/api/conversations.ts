// Writing a conversation whole, fetching one, marking one as read, and the calls on its messages.
import * as v from 'valibot'
import { ConversationSchema } from '../conversations/conversation'
import { ConversationParticipantSchema } from '../conversations/participant'
import { PollDraftInputSchema, PollInputSchema } from '../conversations/poll'
import { ShiftSwapInputSchema } from '../conversations/shiftSwap'
import { extend, merge, partial, pick } from '../derive'
import { ParticipantFeedPostSchema } from '../feeds/feedPost'
import { IntersectionOrGroupIdSchema } from '../groups/intersection'
import { UserNotificationsUpdatedSchema } from '../notifications/countUpdate'
import { boolean, type Infer, integer, record, setOf, string, uuid } from '../schema'
import { successReply } from './envelope'

export const ConversationUpsertSchema = extend(
  merge(partial(ConversationSchema), pick(ConversationSchema, ['name', 'type'])),
  {
    user_ids: setOf(uuid),
    group_ids: setOf(IntersectionOrGroupIdSchema),
    participant_ids: v.nullish(setOf(uuid)),
    'deleted?': v.optional(boolean),
  },
)

export const ConversationUpsertRequestSchema = record({
  conversation: ConversationUpsertSchema,
  poll_conversation: v.optional(PollInputSchema),
  shift_swap_conversation: v.optional(ShiftSwapInputSchema),
})
export type ConversationUpsertRequest = Infer<typeof ConversationUpsertRequestSchema>

const ConversationUpsertDraftRequestSchema = extend(ConversationUpsertRequestSchema, {
  poll_conversation: v.optional(PollDraftInputSchema),
})
export type ConversationUpsertDraftRequest = Infer<typeof ConversationUpsertDraftRequestSchema>

export const ConversationReplySchema = record({ conversation: ConversationSchema })

export const ConversationAndParticipantSchema = extend(ConversationReplySchema, {
  'conversation-participant': ConversationParticipantSchema,
})

export const ConversationParticipantMarkAsReadResponseSchema = successReply(200, {
  conversation_participant: ConversationParticipantSchema,
  participant_feed_posts: v.array(ParticipantFeedPostSchema),
  user_notifications_updated: UserNotificationsUpdatedSchema,
  total_notification_count: integer,
})
export type ConversationParticipantMarkAsReadResponse = Infer<typeof ConversationParticipantMarkAsReadResponseSchema>

export const ConversationsByIdQuerySchema = record({ 'conversation-ids': v.array(uuid) })

export const LastSeenMessageSchema = record({ 'message-id': uuid })

/** For a message and for a post. */
export const TranslationRequestSchema = record({ 'target-lang': string })

export const SearchQuerySchema = record({ q: v.optional(string), limit: v.optional(integer) })

export const ParticipantCountReplySchema = v.nullable(record({ count: v.nullish(integer) }))
