// Keeps the conversations that the service sends, with the records that come with them.
import { Dict } from '../core/dict'
import { onEvent } from '../core/events'
import type { State } from '../core/store'
import { isPresent, keepIfEqual } from '../core/values'
import type { Conversation, ConversationWithRelated } from '../model/conversations/conversation'
import type { Uuid } from '../model/schema'
import { asStale, getStaleIds, withCached, withRecords } from '../state/cache'
import type { KnownConversation } from '../state/org/conversations'
import { findOrgState, findSelectedOrgState, type OrgState, updateOrgState } from '../state/org/orgState'
import { hasLostStreamSince } from '../state/windowList/addresses'

declare module '../core/events' {
  interface Events {
    'rx-conversations-in-org': [orgId: Uuid, bundles: ConversationWithRelated[]]
    /** The reply to `fetchStale`, whose request left under that connection of the live stream. */
    'conversations/rx-stale': [orgId: Uuid, streamNumber: number, bundles: ConversationWithRelated[]]
    'conversations/mark-all-stale': []
    /** For when its poll or shift swap may have changed. */
    'conversations/refetch': [orgId: Uuid, conversationId: Uuid]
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

/** Without the voters of a poll: there may be thousands, and no screen names them. */
function getNamedUserIds({ conversation, shift_swap_conversation_offers: offers }: ConversationWithRelated) {
  return [
    conversation.creator_id,
    ...(conversation.participant_ids ?? []),
    ...(offers ?? []).map(({ user_id }) => user_id),
  ]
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

// A conversation that came on the live stream while the request was on its way may be newer than the reply's copy.
// After a lost stream, any copy in the reply may be too old.
onEvent('conversations/rx-stale', ({ state, now }, orgId, streamNumber, bundles) => {
  const org = findOrgState(state, orgId)
  if (!org) return undefined
  const staleIds = getStaleIds(
    org.conversations,
    bundles.map(({ conversation }) => conversation.id),
    now,
  )
  if (hasLostStreamSince(state, streamNumber)) return { fetchStale: { orgId, conversations: staleIds } }
  return {
    dispatch: [
      'rx-conversations-in-org',
      orgId,
      bundles.filter(({ conversation }) => staleIds.includes(conversation.id)),
    ],
  }
})

// Titles, votes and offers may have changed while no stream was open. The lists ask again for the records of their rows
// when they catch up; the conversation that was opened last may be in none of them.
onEvent('conversations/mark-all-stale', ({ state }) => {
  const orgId = state.selectedOrgId
  const openedId = findSelectedOrgState(state)?.conversationsView.selectedConversationId
  const markOrg = (marked: State, id: Uuid) =>
    updateOrgState(marked, id, (org) => ({ conversations: asStale(org.conversations) }))
  return [
    { state: Object.keys(state.orgs).reduce(markOrg, state) },
    orgId !== null && { fetchStale: { orgId, conversations: [openedId] } },
  ]
})

onEvent('conversations/refetch', (_, orgId, conversationId) => ({
  api: {
    operation: 'get-conversations-in-org',
    params: { orgId, conversationIds: [conversationId] },
    latestOnly: conversationId,
    ok: ['rx-conversations-in-org', orgId],
  },
}))
