// Android's back button: it closes an open menu, or else goes back one page, or leaves the app from a tab.
import { type AppEvent, type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import { isUpgradeAvailable } from '../model/versions'
import { findOpenConversation, isConversationView } from '../state/openConversation'
import { findTopView, isDueModalOnTop, returnToTab } from '../state/viewStack'
import { isSideView } from '../widgets/navigation/views'

declare module '../core/events' {
  interface Events {
    'android-back-button': []
  }
}

/** Most pages are simply taken off the stack. Some need what the arrow in their own header does. */
function closePage(state: State): AppEvent {
  const top = findTopView(state)?.view
  // These pages keep a state beside the view stack, which must go back with them.
  if (top?.startsWith('helpdesk/')) return ['helpdesk/pop-view']
  if (top === 'tolkapps/desktop-app-view') return ['tolkapps/close-tolkapp-desktop']
  // The profile would show the typed text although it was never saved.
  if (top === 'directory/edit-org-user-profile-field')
    return ['mg-webui.views.directory.org-user.edit-profile/edit-field-done']
  // Only one conversation is selected at a time, so one further down would show this one's messages.
  const open = findOpenConversation(state)
  if (open && state.viewStack.slice(0, -1).some(({ view }) => isConversationView(view)))
    return ['conversations/close-conversation', open.orgId, open.conversationId]
  return ['pop-view']
}

function goBack(state: State): Outcome {
  const [root, ...above] = state.viewStack
  if (isDueModalOnTop(state)) return { leaveApp: true }
  if (above.length > 0) return { dispatch: ['editors/leave', closePage(state)] }
  if (!root || !isSideView(root.view)) return { leaveApp: true }
  return { state: returnToTab(state) }
}

onEvent('android-back-button', ({ state, isAskingForRating }) => {
  // The update page and the rating prompt hide the open pages, which must not be closed unseen.
  if (isUpgradeAvailable(state.api) && !state.user.skipUpgradeNag)
    return { dispatch: ['mg-webui.views.page/do-not-upgrade-now'] }
  if (isAskingForRating) return { leaveApp: true }
  if (state.newContextMenu) return { dispatch: ['new-context-menu/clear'] }
  if (state.leftBurgerMenu.open) return { dispatch: ['burger-menu/set-left-burger-menu', false] }
  return goBack(state)
})
