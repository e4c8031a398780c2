// Keeps the conversations that the service sends, with the records that come with them.
import { Dict } from '../core/dict'
import { onEvent } from '../core/events'
import { isPresent, keepIfEqual } from '../core/values'
import type { Conversation, ConversationWithRelated } from '../model/conversations/conversation'
import type { Uuid } from '../model/schema'
import { withCached, withRecords } from '../state/cache'
import type { KnownConversation } from '../state/org/conversations'
import { type OrgState, updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'rx-conversations-in-org': [orgId: Uuid, bundles: ConversationWithRelated[]]
  }
}

const getConversationId = (record: { conversation_id: Uuid }) => record.conversation_id

/** A title that is shown translated stays so, as long as it is the same title and its translation still comes along. */
function keepTranslated(org: OrgState, received: Conversation, language: string | null): KnownConversation {
  const known = org.conversations.get(received.id)?.record
  const hasTranslation = language !== null && received.name_translations?.[language.slice(0, 2)] !== undefined
  return known?.['translated?'] && known.name === received.name && hasTranslation
    ? { ...received, 'translated?': true }
    : received
}

function withBundles(
  org: OrgState,
  bundles: ConversationWithRelated[],
  now: Date,
  language: string | null,
): Partial<OrgState> {
  const collect = <Key extends keyof ConversationWithRelated>(key: Key) =>
    bundles.map((bundle) => bundle[key]).filter(isPresent)
  const conversations = bundles.map(({ conversation }) => keepTranslated(org, conversation, language))
  return {
    conversations: withCached(org.conversations, conversations, ({ id }) => id, now),
    conversationParticipants: withRecords(
      org.conversationParticipants,
      collect('conversation_participant'),
      getConversationId,
    ),
    pollConversations: withCached(org.pollConversations, collect('poll_conversation'), getConversationId, now),
    pollConversationVotes: org.pollConversationVotes.with(
      bundles.map(({ conversation: { id }, poll_conversation_votes: votes }) => [
        id,
        withCached(org.pollConversationVotes.get(id) ?? Dict.empty(), votes ?? [], (vote) => vote.user_id, now),
      ]),
    ),
    shiftSwapConversations: withRecords(
      org.shiftSwapConversations,
      collect('shift_swap_conversation'),
      getConversationId,
    ),
    shiftSwapConversationOffers: org.shiftSwapConversationOffers.with(
      bundles.map(({ conversation: { id }, shift_swap_conversation_offers: offers }) => [
        id,
        keepIfEqual(org.shiftSwapConversationOffers.get(id), offers ?? undefined),
      ]),
    ),
  }
}

function getNamedUserIds({
  conversation,
  poll_conversation_votes,
  shift_swap_conversation_offers,
}: ConversationWithRelated) {
  const takingPart = [...(poll_conversation_votes ?? []), ...(shift_swap_conversation_offers ?? [])]
  return [conversation.creator_id, ...(conversation.participant_ids ?? []), ...takingPart.map(({ user_id }) => user_id)]
}

onEvent('rx-conversations-in-org', ({ state, now }, orgId, bundles) => {
  const swapGroupIds = bundles.flatMap(({ shift_swap_conversation: swap }) => [swap?.group_id, swap?.function_id])
  return {
    state: updateOrgState(state, orgId, (org) => withBundles(org, bundles, now, state.platform.language)),
    fetchStale: {
      orgId,
      orgUsers: bundles.flatMap(getNamedUserIds),
      groups: swapGroupIds,
      authUserGroups: swapGroupIds,
    },
  }
})
