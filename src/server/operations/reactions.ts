// Reactions to a post and to a message or comment. A change is answered with the new counts.
import {
  EmptyReplySchema,
  MessageUserReactionReplySchema,
  type ReactionRequestSchema,
  UserReactionReplySchema,
} from '../../model/api/reactions'
import { ConversationReactionsSummarySchema, MessageReactionsSummarySchema } from '../../model/conversations/reaction'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { one } from '../replies'
import { request } from '../transport'
import { belowConversation, type InConversation, type OfMessage } from './params'

type ToPost = InConversation & { userId: Uuid }
type ToMessage = OfMessage & { userId: Uuid }
type Tagged = { reactionTag: string }

const getPostPath = (ids: ToPost) => belowConversation(ids, path`reactions/${ids.userId}`)
const getMessagePath = (ids: ToMessage) =>
  belowConversation(ids, path`messages/${ids.messageId}/reactions/${ids.userId}`)

export const reactionOperations = {
  'post-user-conversation-reaction': ({ reactionTag, ...ids }: ToPost & Tagged) =>
    request('POST', getPostPath(ids), {
      body: { reaction_tag: reactionTag } satisfies Sendable<typeof ReactionRequestSchema>,
    }).then(one(ConversationReactionsSummarySchema)),

  'delete-user-conversation-reaction': (ids: ToPost) =>
    request('DELETE', getPostPath(ids)).then(one(ConversationReactionsSummarySchema)),

  'user-conversation-reactions': (ids: ToPost) => request('GET', getPostPath(ids)).then(one(UserReactionReplySchema)),

  'all-conversation-reactions': (post: InConversation) =>
    request('GET', belowConversation(post, path`reactions`)).then(one(EmptyReplySchema)),

  'post-user-conversation-message-reaction': ({ reactionTag, ...ids }: ToMessage & Tagged) =>
    request('POST', getMessagePath(ids), {
      body: { reaction_tag: reactionTag } satisfies Sendable<typeof ReactionRequestSchema>,
    }).then(one(MessageReactionsSummarySchema)),

  'delete-user-conversation-message-reaction': (ids: ToMessage) =>
    request('DELETE', getMessagePath(ids)).then(one(MessageReactionsSummarySchema)),

  'user-conversation-message-reactions': (ids: ToMessage) =>
    request('GET', getMessagePath(ids)).then(one(MessageUserReactionReplySchema)),

  'all-conversation-message-reactions': (ids: OfMessage) =>
    request('GET', belowConversation(ids, path`messages/${ids.messageId}/reactions`)).then(one(EmptyReplySchema)),
}
