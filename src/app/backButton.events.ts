// Android's back button: it closes an open menu, or else goes back one page, or leaves the app from a tab.
import { type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import { isSecondaryView, popView, setView, type ViewId } from '../state/viewStack'

declare module '../core/events' {
  interface Events {
    'android-back-button': []
  }
}

function goBack(state: State): Outcome {
  const [root, ...above] = state.viewStack
  const top = above.at(-1)?.view
  // These pages keep a state beside the view stack, which must go back with them.
  if (top?.startsWith('helpdesk/')) return { dispatch: ['helpdesk/pop-view'] }
  if (top === 'tolkapps/desktop-app-view') return { dispatch: ['tolkapps/close-tolkapp-desktop'] }
  if (above.length > 0) return { state: popView(state) }
  if (!root || !isSecondaryView(root.view)) return { leaveApp: true }
  const tab = root.switchedFrom ?? { view: 'conversations-view' }
  // The tab has been on screen before, so the view switch knows what to show for its id.
  return { state: setView(state, { ...tab, view: tab.view as ViewId }) }
}

onEvent('android-back-button', ({ state }) => {
  if (state.newContextMenu) return { dispatch: ['new-context-menu/clear'] }
  if (state.leftBurgerMenu.open) return { dispatch: ['burger-menu/set-left-burger-menu', false] }
  return goBack(state)
})
