// Reacting to a conversation or to one of its messages. Each person has one reaction to a thing, or none.
import { ReactionRequestSchema } from '../../src/model/api/reactions'
import type { ConversationMessage } from '../../src/model/conversations/message'
import { type ConversationReactionsSummary, ReactionTagSchema } from '../../src/model/conversations/reaction'
import { getNoticeOfReaction, removeActivity } from '../activity'
import { broadcast } from '../broadcast'
import { check } from '../http'
import { type ConversationCall, inConversation } from '../routing'
import { getLiveMessage, requireLive } from '../threads'
import { countReactions, summariseReactions } from '../views'

const readTag = (call: ConversationCall) => check(ReactionTagSchema, call.body(ReactionRequestSchema).reaction_tag)

/** Takes the entry about the caller's earlier reaction out of the activity lists, and gives the notice of the new one. */
function replaceNotice(call: ConversationCall, tag: string | null, message?: ConversationMessage) {
  const { thread, me } = call
  removeActivity(
    call,
    ({ conversation_id, message_id, details: [kind, { author_id }] }) =>
      conversation_id === thread.conversation.id &&
      message_id === (message?.id ?? null) &&
      kind === (message ? 'message-reaction' : 'reaction') &&
      author_id === me,
  )
  return tag ? getNoticeOfReaction(thread, me, tag, message) : undefined
}

function reactToConversation(call: ConversationCall, tag: string | null): ConversationReactionsSummary {
  const { thread, participant } = call
  requireLive(thread)
  participant.participant_reaction_tag = tag
  const happening = { toggle: 'news-post-reaction', notice: replaceNotice(call, tag) }
  broadcast(call, thread, happening, (body) => ['conversation-reactions', body])
  return { org_id: participant.org_id, conversation_id: participant.conversation_id, reactions: countReactions(thread) }
}

function reactToMessage(call: ConversationCall, tag: string | null): ConversationReactionsSummary {
  const { thread, me } = call
  const message = getLiveMessage(thread, call.params.messageId)
  requireLive(thread)
  const reactions = thread.messageReactions.get(message.id) ?? new Map<string, string>()
  if (tag) reactions.set(me, tag)
  else reactions.delete(me)
  thread.messageReactions.set(message.id, reactions)

  const summary = summariseReactions(thread, message)
  const happening = { toggle: 'message-reaction', notice: replaceNotice(call, tag, message) }
  broadcast(call, thread, happening, (body) => [
    'conversation-message-reactions',
    {
      ...body,
      'reactions-summary': summary,
      'participant-reaction-tag': reactions.get(body.notification_user_id) ?? null,
    },
  ])
  return summary
}

export const reactionRoutes = inConversation({
  'POST reactions/:me': (call) => reactToConversation(call, readTag(call)),
  'DELETE reactions/:me': (call) => reactToConversation(call, null),
  'POST messages/:messageId/reactions/:me': (call) => reactToMessage(call, readTag(call)),
  'DELETE messages/:messageId/reactions/:me': (call) => reactToMessage(call, null),
})
