// Reacting to a conversation or to a message. A change of reaction is answered with the new summary.
import * as v from 'valibot'
import { ConversationMessageUserReactionSchema, ConversationUserReactionSchema } from '../conversations/reaction'
import { extend, merge } from '../derive'
import { closedRecord, type Entries, type RecordSchema, record, string, uuid } from '../schema'
import { authenticatedParams, OrgConversationPathParamsSchema, UserPathParamSchema } from './request'

export const ReactionRequestSchema = record({ reaction_tag: string })

// @__NO_SIDE_EFFECTS__
function reactionCalls<E extends Entries>(path: RecordSchema<E>) {
  const all = authenticatedParams(path)
  const ofUser = merge(all, UserPathParamSchema)
  return { all, ofUser, react: merge(ofUser, ReactionRequestSchema) }
}

export const conversationReactionCalls = reactionCalls(OrgConversationPathParamsSchema)
export const messageReactionCalls = reactionCalls(extend(OrgConversationPathParamsSchema, { 'message-id': uuid }))

export const UserReactionReplySchema = record({
  'conversation-user-reaction': v.nullable(ConversationUserReactionSchema),
})

export const MessageUserReactionReplySchema = record({
  'conversation-message-user-reaction': v.nullable(ConversationMessageUserReactionSchema),
})

export const EmptyReplySchema = closedRecord({})
