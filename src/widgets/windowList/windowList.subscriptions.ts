// What the window list reads.
import { defineSubscriptions } from '../../core/subscriptions'
import type { ScrollContainerState } from '../../state/scrolling'
import { findList, type ListAddress } from '../../state/windowList/addresses'
import { initialWindowList, type WindowList } from '../../state/windowList/windowList'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'winlist/data': (address: ListAddress) => WindowList
    /** Where the last scrolling stopped, in whichever list. */
    'scroll-container/state': () => ScrollContainerState | null
  }
}

defineSubscriptions({
  'winlist/data': ({ state }, address) => findList(state, address) ?? initialWindowList,
  'scroll-container/state': ({ state }) => state.scrollContainer,
})
