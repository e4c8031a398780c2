// Which conversation is open on the screen.
import type { State } from '../core/store'
import type { Uuid } from '../model/schema'
import { findOrgState } from './org/orgState'
import { isTopView } from './viewStack'

export function findOpenConversation(state: State): { orgId: Uuid; conversationId: Uuid } | undefined {
  const orgId = state.selectedOrgId
  const conversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId
  const isShown = isTopView(state, 'conversation-show-messages-view')
  return isShown && orgId && conversationId ? { orgId, conversationId } : undefined
}

export function isOpen(state: State, conversationId: Uuid): boolean {
  return findOpenConversation(state)?.conversationId === conversationId
}
