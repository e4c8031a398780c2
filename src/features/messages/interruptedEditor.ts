// A notice can open a conversation while the user is filling in a form, and so can a link there. Back must then lead to
// the form, not the list.
import type { State } from '../../core/store'
import type { Uuid } from '../../model/schema'
import { editorViews } from '../../state/editorViews'
import { isConversationView } from '../../state/openConversation'
import { findOrgState } from '../../state/org/orgState'
import { popView, popViewsToMarker, withSnapshot } from '../../state/viewStack'

/** Stands on the conversation that was opened over the editor. */
export const coversEditorMarker = 'covers-editor'

/** The editor need not be on top: the user may be choosing its recipients or pictures. */
export function isEditing({ viewStack }: State): boolean {
  const latest = viewStack.findLast(({ view }) => editorViews.has(view) || isConversationView(view))
  return latest !== undefined && editorViews.has(latest.view)
}

/** The pages under the editor may show the selected conversation, so it is selected again on the way back. */
export function withSelectionKept(state: State, orgId: Uuid): State {
  const selectedConversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId ?? null
  return withSnapshot(state, { orgStates: { [orgId]: { conversationsView: { selectedConversationId } } } })
}

/** Goes back to the nearest list of conversations or interrupted editor. */
export function popToListOrEditor(state: State): State {
  const { viewStack } = state
  const index = viewStack.findLastIndex(({ marker }) => marker === coversEditorMarker || marker === 'conversation-list')
  return viewStack[index]?.marker === coversEditorMarker
    ? popView(state, viewStack.length - index)
    : popViewsToMarker(state, 'conversation-list')
}
