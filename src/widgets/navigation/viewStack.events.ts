// Going from screen to screen.
import { onEvent } from '../../core/events'
import {
  dismissModal,
  findTopView,
  type KnownEntry,
  popView,
  popViewsToMarker,
  pushView,
  restoreView,
  setView,
  type ViewEntry,
  type ViewId,
  withViewEntry,
} from '../../state/viewStack'

/** Either may hold the entry's fields. The tab settings of some orgs give it whole, as `{view, marker}`. */
type Entry = [view: ViewId | KnownEntry, options?: Omit<ViewEntry, 'view'>]

declare module '../../core/events' {
  interface Events {
    'set-view': Entry
    'push-view': Entry
    'pop-view': [count?: number]
    'pop-views-to-marker': [marker: string]
    'restore-view': []
    'dismiss-modal': [view: ViewId]
    /** Changes fields of the top page's entry. */
    'top-view-assoc': [...keysAndValues: unknown[]]
    /** The page at this depth of the stack is being taken off the screen. */
    'remember-place-in-view': [
      depth: number,
      view: string | undefined,
      place: Pick<ViewEntry, 'markerData' | 'openedFrom'>,
    ]
  }
}

function toEntry([view, options]: Entry): KnownEntry {
  return typeof view === 'string' ? { ...options, view } : { ...options, ...view }
}

onEvent('set-view', ({ state }, ...entry) => ({ state: setView(state, toEntry(entry)) }))
onEvent('push-view', ({ state }, ...entry) => ({ state: pushView(state, toEntry(entry)) }))
onEvent('pop-view', ({ state }, count) => ({ state: popView(state, count) }))
onEvent('pop-views-to-marker', ({ state }, marker) => ({ state: popViewsToMarker(state, marker) }))
onEvent('restore-view', ({ state }) => ({ state: restoreView(state) }))
onEvent('dismiss-modal', ({ state }, view) => ({ state: dismissModal(state, view) }))

onEvent('top-view-assoc', ({ state }, ...keysAndValues) => {
  const fields = keysAndValues.flatMap((key, i) => (i % 2 === 0 ? [[key, keysAndValues[i + 1]]] : []))
  const viewStack = state.viewStack.map((entry, depth, { length }) =>
    depth === length - 1 ? { ...entry, ...Object.fromEntries(fields) } : entry,
  )
  return { state: { ...state, viewStack } }
})

// Only a page that another one covers is returned to. A page that was closed or replaced has no entry any more.
// Whoever comes back from picking an attachment goes on writing, so the text gets the focus and not the opening button.
onEvent('remember-place-in-view', ({ state }, depth, view, place) => {
  const entry = state.viewStack[depth]
  if (!entry || entry.view !== view || depth === state.viewStack.length - 1) return undefined
  const isPicking = findTopView(state)?.pickingFor !== undefined
  return { state: withViewEntry(state, depth, isPicking ? { ...place, openedFrom: undefined } : place) }
})
