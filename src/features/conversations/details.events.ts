// Opening the details of a conversation.
import { onEvent } from '../../core/events'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findOrgState, findSelectedOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { pushView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'conversations/push-conversation-details-view': []
    'conversations/fetch-shown-addressees': [orgId: Uuid]
    /** Opens the page that fits the conversation's type. */
    'conversations/push-show-details-view': [orgId: Uuid, conversationId: Uuid]
  }
}

onEvent('conversations/push-show-details-view', ({ state }, orgId, id) => {
  const conversation = findRecord(findOrgState(state, orgId)?.conversations, id)
  if (!conversation || conversation.type === 'private') return undefined
  if (conversation.type === 'poll') return { dispatch: ['poll-editor/show-poll-details', id] }
  if (isTimelineAddressed(conversation)) return { dispatch: ['newsfeed/show-post-details', id] }
  return { dispatch: ['group-chat-editor/show-conversation-details', id] }
})

// An edit sends the differences to the addressees at hand, so old ones are dropped until fresh ones arrive.
onEvent('conversations/push-conversation-details-view', ({ state }) => {
  const org = findSelectedOrgState(state)
  const conversation = findRecord(org?.conversations, org?.conversationsView.selectedConversationId)
  const userId = state.user.authUser?.id
  if (!conversation || userId === undefined) return undefined
  const { org_id: orgId, id: conversationId } = conversation
  const emptied = updateSelectedOrgState(state, ({ conversationAddressees }) => ({
    conversationAddressees: conversationAddressees.set(conversationId, undefined),
  }))
  return [
    {
      state: pushView(emptied, { view: 'conversation-details-view' }),
      fetchStale: { orgId, timelines: conversation.timeline_ids ?? [] },
      api: {
        operation: 'find-conversation-addressees',
        params: { orgId, conversationId },
        ok: ['rx-conversation-addressees', orgId, conversationId],
      },
    },
    {
      api: {
        operation: 'get-conversation-participant',
        params: { orgId, conversationId, userId },
        ok: ['rx-conversation-participant', orgId, conversationId],
      },
    },
  ]
})

// Addressees are not saved, so a details page that comes back after a restart has to ask for them again.
onEvent('conversations/fetch-shown-addressees', ({ state }, orgId) => {
  const conversationId = state.orgStates[orgId]?.conversationsView.selectedConversationId
  if (!conversationId || !state.viewStack.some(({ view }) => view === 'conversation-details-view')) return undefined
  return {
    api: {
      operation: 'find-conversation-addressees',
      params: { orgId, conversationId },
      ok: ['rx-conversation-addressees', orgId, conversationId],
    },
  }
})
