// Going from screen to screen.
import { onEvent } from '../../core/events'
import { withFields } from '../../core/values'
import { dismissModal, popView, pushView, setView, type ViewEntry, type ViewId } from '../../state/viewStack'

type Options = Omit<ViewEntry, 'view'>

declare module '../../core/events' {
  interface Events {
    'set-view': [view: ViewId, options?: Options]
    'push-view': [view: ViewId, options?: Options]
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

onEvent('set-view', ({ state }, view, options) => ({ state: setView(state, { ...options, view }) }))
onEvent('push-view', ({ state }, view, options) => ({ state: pushView(state, { ...options, view }) }))
onEvent('pop-view', ({ state }, count) => ({ state: popView(state, count) }))
onEvent('dismiss-modal', ({ state }, view) => ({ state: dismissModal(state, view) }))

// Only a page that another one covers is returned to. A page that was closed or replaced has no entry any more.
onEvent('remember-place-in-view', ({ state }, depth, view, place) => {
  const entry = state.viewStack[depth]
  if (!entry || entry.view !== view || depth === state.viewStack.length - 1) return undefined
  return { state: { ...state, viewStack: state.viewStack.with(depth, withFields(entry, place)) } }
})
