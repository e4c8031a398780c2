// Which conversation is open on the screen: a chat, or the comments of a post.
import type { State } from '../core/store'
import type { Uuid } from '../model/schema'
import { findOrgState } from './org/orgState'
import { findTopView, isTopView, popView, withSnapshot } from './viewStack'

export const chatView = 'conversation-show-messages-view'
export const commentsView = 'newsfeed/show-comments-view'

export function isConversationView(view: string | undefined): boolean {
  return view === chatView || view === commentsView
}

export function findOpenConversation(state: State): { orgId: Uuid; conversationId: Uuid } | undefined {
  const orgId = state.selectedOrgId
  const conversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId
  const isShown = isConversationView(findTopView(state)?.view)
  return isShown && orgId && conversationId ? { orgId, conversationId } : undefined
}

export function isOpen(state: State, conversationId: Uuid): boolean {
  return findOpenConversation(state)?.conversationId === conversationId
}

/** What the open pages show: the selected one, those that Back leads to, and those whose details are open. */
export function getShownConversations(state: State, orgId: Uuid): (Uuid | null | undefined)[] {
  const { conversationEditor: editor, editConversationView } = findOrgState(state, orgId) ?? {}
  const places = [state, ...state.viewStack.map((_, depth) => popView(state, depth + 1))]
  return [
    ...places.map((place) => findOrgState(place, orgId)?.conversationsView.selectedConversationId),
    editor?.activity === 'create' ? null : editor?.id,
    editConversationView?.conversation.id,
  ]
}

/** Whether the page of a poll with its votes is on the screen. */
export function showsPoll(state: State, conversationId: Uuid): boolean {
  const selectedId = findOrgState(state, state.selectedOrgId)?.conversationsView.selectedConversationId
  return isTopView(state, 'poll/results-view') && conversationId === selectedId
}

/** The page on top may show the selected conversation, so it is selected again on the way back there. */
export function withSelectionKept(state: State, orgId: Uuid): State {
  const selectedConversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId ?? null
  return withSnapshot(state, { orgStates: { [orgId]: { conversationsView: { selectedConversationId } } } })
}

/** The conversation that was opened last in this org was opened as the comments of a post. */
export function isShowingComments(state: State, orgId: Uuid): boolean {
  return findOrgState(state, orgId)?.showMessagesView.targetView === commentsView
}

/** The service counts unread comments under another type than unread messages. */
export function getOpenCountType(state: State, orgId: Uuid): 'news-post' | 'conversation' {
  return isShowingComments(state, orgId) ? 'news-post' : 'conversation'
}
