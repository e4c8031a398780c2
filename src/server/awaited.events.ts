// Which records have a call under way that somebody has asked for, so that their buttons and rows can show it.
import { onEvent } from '../core/events'
import type { Uuid } from '../model/schema'

declare module '../core/events' {
  interface Events {
    /** Only `api.effects.ts` dispatches it. Handlers name the record as `about` in their call. */
    'api/set-awaited': [about: Uuid, isAwaited: boolean]
  }
}

onEvent('api/set-awaited', ({ state }, about, isAwaited) => {
  const others = (state.awaited ?? []).filter((id) => id !== about)
  return { state: { ...state, awaited: isAwaited ? [...others, about] : others } }
})
