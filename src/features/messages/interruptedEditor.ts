// A notice can open a conversation while the user is filling in a form, and so can a link there. Back must then lead to
// the form, not the list.
import type { State } from '../../core/store'
import { editorViews } from '../../state/editorViews'
import { isConversationView } from '../../state/openConversation'
import { popView, popViewsToMarker } from '../../state/viewStack'

/** Stands on the conversation that was opened over the editor. */
export const coversEditorMarker = 'covers-editor'

/** The editor need not be on top: the user may be choosing its recipients or pictures. */
export function isEditing({ viewStack }: State): boolean {
  const latest = viewStack.findLast(({ view }) => editorViews.has(view) || isConversationView(view))
  return latest !== undefined && editorViews.has(latest.view)
}

/** Goes back to the nearest list of conversations or interrupted editor. */
export function popToListOrEditor(state: State): State {
  const { viewStack } = state
  const index = viewStack.findLastIndex(({ marker }) => marker === coversEditorMarker || marker === 'conversation-list')
  return viewStack[index]?.marker === coversEditorMarker
    ? popView(state, viewStack.length - index)
    : popViewsToMarker(state, 'conversation-list')
}
