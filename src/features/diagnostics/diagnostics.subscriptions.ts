// What the diagnostics page shows.
import { defineSubscriptions } from '../../core/subscriptions'
import type { Diagnostics, RestoreTimings } from '../../state/diagnostics'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'diagnostics.app-db/timings': () => RestoreTimings | undefined
    'diagnostics.app-db/app-db': () => Diagnostics['appDb']
    'diagnostics.app-db/size-map': () => Diagnostics['sizeMap']
  }
}

defineSubscriptions({
  'diagnostics.app-db/timings': ({ state }) => state.restoreTimings,
  'diagnostics.app-db/app-db': ({ state }) => state.diagnostics?.appDb,
  'diagnostics.app-db/size-map': ({ state }) => state.diagnostics?.sizeMap,
})
