// Opening the details of the open conversation.
import { onEvent } from '../../core/events'
import { findRecord } from '../../state/cache'
import { findSelectedOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { pushView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'conversations/push-conversation-details-view': []
  }
}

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
