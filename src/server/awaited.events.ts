// Which records and operations have a call under way that somebody waits for, so that buttons and rows can show it.
import { onEvent } from '../core/events'

declare module '../core/events' {
  interface Events {
    /** Only `api.effects.ts` dispatches it. Handlers name the record as `about` in their call. */
    'api/set-awaited': [about: string, isAwaited: boolean]
  }
}

onEvent('api/set-awaited', ({ state }, about, isAwaited) => {
  const others = (state.awaited ?? []).filter((id) => id !== about)
  return { state: { ...state, awaited: isAwaited ? [...others, about] : others } }
})
