// Reference only: what the service records when something happens in a conversation or to a group.
import * as v from 'valibot'
import { extend } from '../derive'
import { instant, keywordOf, record, setOf, string, uuid, uuidOrInstant } from '../schema'
import { PollConversationVoteSchema } from './poll'
import { ConversationReactionsSummarySchema, MessageReactionsSummarySchema } from './reaction'
import { ShiftSwapActionSchema } from './shiftSwap'

const EventSchema = record({ org_id: uuid, conversation_id: uuid, author_id: uuid })
const NamedEventSchema = extend(EventSchema, { conversation_type: string, name: v.nullable(string) })

export const ConversationCreatedEventSchema = extend(NamedEventSchema, { creation_time_uuid: uuid })

export const ConversationDeletedEventSchema = extend(NamedEventSchema, {
  deleted_at_timeuuid: uuid,
  deleted_by_user_id: uuid,
})

export const ConversationReactionEventSchema = extend(EventSchema, {
  reaction_tag: v.nullable(string),
  reaction_timeuuid: v.optional(uuid),
  reactions_summary: ConversationReactionsSummarySchema,
})

export const MessageReactionEventSchema = extend(ConversationReactionEventSchema, {
  message_id: uuid,
  reactions_summary: MessageReactionsSummarySchema,
})

export const PollVoteEventSchema = extend(EventSchema, {
  author_id: v.nullable(uuid),
  poll_conversation_vote: PollConversationVoteSchema,
})

export const ShiftSwapActionEventSchema = extend(EventSchema, { action: ShiftSwapActionSchema })

export const GroupActionEventSchema = record({
  org_id: uuid,
  group_id: uuid,
  action: keywordOf(['create', 'update', 'delete']),
  action_user_id: uuid,
  action_time: instant,
  action_time_uuid: uuidOrInstant,
  added_user_ids: setOf(uuid),
  removed_user_ids: setOf(uuid),
})
