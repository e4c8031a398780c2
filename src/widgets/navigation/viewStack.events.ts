// Going from screen to screen.
import { onEvent, onOpening } from '../../core/events'
import {
  dismissModal,
  findTopView,
  type KnownEntry,
  popView,
  pushView,
  returnToTab,
  setView,
  tabViews,
  type ViewEntry,
  type ViewId,
  withViewEntry,
} from '../../state/viewStack'
import { isSideView } from './views'

type Options = Pick<ViewEntry, 'label' | 'marker' | 'pushTransition' | 'popTransition'>

/** Either may hold the options. The tab settings of some orgs give the entry whole, as `{view, marker}`. */
type Entry = [view: ViewId | (Options & { view: ViewId }), options?: Options]

declare module '../../core/events' {
  interface Events {
    'set-view': Entry
    'push-view': Entry
    'pop-view': [count?: number]
    'dismiss-modal': [view: ViewId]
    /** The page at this depth of the stack is being taken off the screen. */
    'remember-place-in-view': [
      depth: number,
      view: string | undefined,
      place: Pick<ViewEntry, 'markerData' | 'openedFrom'>,
    ]
  }
}

/** An org's settings may hold any field. A `state`, for one, would replace parts of our state on the way back. */
function toEntry([given, options]: Entry): KnownEntry {
  const entry = typeof given === 'string' ? { ...options, view: given } : { ...options, ...given }
  const { view, label, marker, pushTransition, popTransition } = entry
  return { view, label, marker, pushTransition, popTransition }
}

onOpening('set-view', ({ state }, ...entry) => ({ state: setView(state, toEntry(entry)) }))
onOpening('push-view', ({ state }, ...entry) => ({ state: pushView(state, toEntry(entry)) }))

// An org's tab may have put any page in its place. Where that page has no tabs, only its own arrow leads on.
onEvent('pop-view', ({ state }, count) => {
  const [root, ...above] = state.viewStack
  const isStuck = root && above.length === 0 && !tabViews.has(root.view) && !isSideView(root.view)
  return { state: isStuck ? returnToTab(state) : popView(state, count) }
})

onEvent('dismiss-modal', ({ state }, view) => ({ state: dismissModal(state, view) }))

// Only a page that another one covers is returned to. A page that was closed or replaced has no entry any more.
// Whoever comes back from picking an attachment goes on writing, so the text gets the focus and not the opening button.
onEvent('remember-place-in-view', ({ state }, depth, view, place) => {
  const entry = state.viewStack[depth]
  if (!entry || entry.view !== view || depth === state.viewStack.length - 1) return undefined
  const isPicking = findTopView(state)?.pickingFor !== undefined
  return { state: withViewEntry(state, depth, isPicking ? { ...place, openedFrom: undefined } : place) }
})
