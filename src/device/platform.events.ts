// Keeps the state up to date with the window's size, the on-screen keyboard and the user's language and time zone.
import { onEvent } from '../core/events'
import { keepIfEqual, withBranch } from '../core/values'
import type { Localization } from './localization.effects'

declare module '../core/events' {
  interface Events {
    'record-viewport-size': []
    'set-keyboard-showing': [showing: boolean, height: number]
    'localization-detected': [localization: Localization]
  }
}

onEvent('record-viewport-size', ({ state, measureViewport }) => {
  const { viewport } = state.platform
  return { state: withBranch(state, 'platform', { viewport: keepIfEqual(viewport, measureViewport(viewport)) }) }
})

onEvent('set-keyboard-showing', ({ state }, showing, height) => ({
  state: withBranch(state, 'platform', { keyboard: keepIfEqual(state.platform.keyboard, { showing, height }) }),
}))

onEvent('localization-detected', ({ state }, localization) => ({ state: withBranch(state, 'platform', localization) }))
