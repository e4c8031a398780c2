// Opening the details of a conversation.
import { onEvent, onOpening } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findOrgState, findSelectedOrgState, updateOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { isInStack, pushView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'conversations/push-conversation-details-view': []
    'conversations/fetch-shown-addressees': [orgId: Uuid]
    'conversations/rx-fail-addressees': [orgId: Uuid, failure: ApiFailure]
    /** Opens the page that fits the conversation's type. */
    'conversations/push-show-details-view': [orgId: Uuid, conversationId: Uuid]
  }
}

onOpening('conversations/push-show-details-view', ({ state }, orgId, id) => {
  const conversation = findRecord(findSelectedOrgState(state)?.conversations, id)
  if (orgId !== state.selectedOrgId || conversation?.type === 'private') return undefined
  if (conversation?.type === 'poll') return { dispatch: ['poll-editor/show-poll-details', id] }
  // An org's tab may name a conversation that no list has brought yet. A post's details say so, and fetch it.
  if (!conversation || isTimelineAddressed(conversation)) return { dispatch: ['newsfeed/show-post-details', id] }
  return { dispatch: ['group-chat-editor/show-conversation-details', id] }
})

// An edit sends the differences to the addressees at hand, so old ones are dropped until fresh ones arrive.
onOpening('conversations/push-conversation-details-view', ({ state }) => {
  const org = findSelectedOrgState(state)
  const conversation = findRecord(org?.conversations, org?.conversationsView.selectedConversationId)
  const userId = state.user.authUser?.id
  if (!conversation || userId === undefined) return undefined
  const { org_id: orgId, id: conversationId } = conversation
  const emptied = updateSelectedOrgState(state, ({ conversationAddressees }) => ({
    conversationAddressees: conversationAddressees.set(conversationId, undefined),
  }))
  return {
    state: pushView(emptied, { view: 'conversation-details-view' }),
    fetchStale: { orgId, timelines: conversation.timeline_ids ?? [] },
    dispatch: ['conversations/fetch-shown-addressees', orgId],
    api: {
      operation: 'get-conversation-participant',
      params: { orgId, conversationId, userId },
      ok: ['rx-conversation-participant', orgId, conversationId],
    },
  }
})

function withFailure(state: State, orgId: Uuid, haveAddresseesFailed: boolean): State {
  return updateOrgState(state, orgId, (org) => withBranch(org, 'showMessagesView', { haveAddresseesFailed }))
}

// Also after a restart: addressees are not saved, so a details page that comes back has to ask for them again.
onEvent('conversations/fetch-shown-addressees', ({ state }, orgId) => {
  const conversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId
  if (!conversationId || !isInStack(state, 'conversation-details-view')) return undefined
  return {
    state: withFailure(state, orgId, false),
    api: {
      operation: 'find-conversation-addressees',
      params: { orgId, conversationId },
      ok: ['rx-conversation-addressees', orgId, conversationId],
      fail: ['conversations/rx-fail-addressees', orgId],
    },
  }
})

onEvent('conversations/rx-fail-addressees', ({ state }, orgId, failure) => ({
  state: withFailure(state, orgId, true),
  dispatch: ['report-api-failure', failure],
}))
