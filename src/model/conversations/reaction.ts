// Reactions to a conversation or to one of its messages: one person's, and everybody's counted.
import * as v from 'valibot'
import { extend, merge } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { type Infer, instant, integer, keywordOf, mapOf, record, string, uuid } from '../schema'

/** In the order in which a reactions bar offers them. */
export const reactionTags = ['like', 'laugh', 'surprise', 'clap', 'sad', 'thumb-up', 'thumb-down'] as const
export const ReactionTagSchema = keywordOf(reactionTags)
export type ReactionTag = Infer<typeof ReactionTagSchema>

export const ReactionCountsSchema = mapOf(string, integer)
export type ReactionCounts = Infer<typeof ReactionCountsSchema>

export const ConversationReactionsSummarySchema = record({
  org_id: uuid,
  conversation_id: uuid,
  reactions: ReactionCountsSchema,
})
export type ConversationReactionsSummary = Infer<typeof ConversationReactionsSummarySchema>

export const MessageReactionsSummarySchema = extend(ConversationReactionsSummarySchema, { message_id: uuid })
export type MessageReactionsSummary = Infer<typeof MessageReactionsSummarySchema>

export const ConversationUserReactionSchema = entityRecord(
  'mg-model.conversations.entities/ConversationUserReactions',
  {
    org_id: uuid,
    conversation_id: uuid,
    user_id: uuid,
    reaction_tag: string,
    reaction_timestamp: v.nullish(instant),
    reaction_timeuuid: v.nullish(uuid),
  },
)

export const ConversationMessageUserReactionSchema = merge(
  ConversationUserReactionSchema,
  entityRecord('mg-model.conversations.entities/ConversationMessageUserReactions', { message_id: uuid }),
)
