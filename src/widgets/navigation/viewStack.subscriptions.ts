// The screens that are open.
import { defineSubscriptions } from '../../core/subscriptions'
import type { ViewEntry } from '../../state/viewStack'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'view-stack': () => ViewEntry[]
    'top-view': () => ViewEntry | undefined
    'bottom-view': () => ViewEntry | undefined
    'previous-view': () => ViewEntry | undefined
  }
}

defineSubscriptions({
  'view-stack': ({ state }) => state.viewStack,
  'top-view': ({ state }) => state.viewStack.at(-1),
  'bottom-view': ({ state }) => state.viewStack[0],
  'previous-view': ({ state }) => state.viewStack.at(-2),
})
