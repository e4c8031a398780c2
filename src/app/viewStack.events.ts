// Going from screen to screen.
import { onEvent } from '../core/events'
import { withBranch } from '../core/values'
import { popView, popViewsToMarker, pushView, setView, type ViewEntry } from '../state/viewStack'

type Options = Omit<ViewEntry, 'view'>

declare module '../core/events' {
  interface Events {
    'set-view': [view: string, options?: Options]
    'push-view': [view: string, options?: Options]
    'pop-view': [count?: number]
    'pop-views-to-marker': [marker: string]
    'burger-menu/set-left-burger-menu': [open: boolean]
  }
}

onEvent('set-view', ({ state }, view, options) => ({ state: setView(state, { ...options, view }) }))
onEvent('push-view', ({ state }, view, options) => ({ state: pushView(state, { ...options, view }) }))
onEvent('pop-view', ({ state }, count) => ({ state: popView(state, count) }))
onEvent('pop-views-to-marker', ({ state }, marker) => ({ state: popViewsToMarker(state, marker) }))

onEvent('burger-menu/set-left-burger-menu', ({ state }, open) => ({
  state: withBranch(state, 'leftBurgerMenu', { open }),
}))
