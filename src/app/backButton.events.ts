// Android's back button: it goes back one page, and leaves the app from the first.
import { type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import { popView } from '../state/viewStack'

declare module '../core/events' {
  interface Events {
    'android-back-button': []
  }
}

function goBack(state: State): Outcome {
  return state.viewStack.length > 1 ? { state: popView(state) } : { leaveApp: true }
}

onEvent('android-back-button', ({ state }) => [goBack(state), { dispatch: ['new-context-menu/do-action', null] }])
