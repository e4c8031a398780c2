// Measuring on request, and the report of how long the start took to restore the state.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { measureAppDb, measureEntries } from './sizes'

declare module '../../core/events' {
  interface Events {
    'diagnostics.app-db/calculate!': []
    'diagnostics.app-db/size-map!': []
    'diagnostisc.app-db/append-to-path': [key: string]
    'diagnostisc.app-db/pop-from-path': []
    'diagnostics.app-db/close': []
    'diagnostics.app-db/send-stats-to-api': []
  }
}

onEvent('diagnostics.app-db/calculate!', ({ state }) => ({
  state: { ...state, diagnostics: { ...state.diagnostics, appDb: measureAppDb(state) } },
}))

function drillDown(state: State, changePath: (path: string[]) => string[]) {
  const sizeMap = measureEntries(state, changePath(state.diagnostics?.sizeMap?.path ?? []))
  return { state: { ...state, diagnostics: { ...state.diagnostics, sizeMap } } }
}

onEvent('diagnostics.app-db/size-map!', ({ state }) => drillDown(state, (path) => path))
onEvent('diagnostisc.app-db/append-to-path', ({ state }, key) => drillDown(state, (path) => [...path, key]))
onEvent('diagnostisc.app-db/pop-from-path', ({ state }) => drillDown(state, (path) => path.slice(0, -1)))

onEvent('diagnostics.app-db/close', ({ state: { diagnostics: _, ...state } }) => ({ state, dispatch: ['pop-view'] }))

onEvent('diagnostics.app-db/send-stats-to-api', ({ state: { restoreTimings, user, selectedOrgId, platform } }) => {
  if (!restoreTimings || !user.authUser) return undefined
  const { parseTime, validationTime, bytes } = restoreTimings
  const detail = {
    'parse-time': parseTime,
    'validation-time': validationTime,
    bytes,
    platform: platform.device?.platform ?? null,
  }
  const params = { orgId: selectedOrgId, actionKey: 'client-perf/app-db-timings', detail }
  return { api: { operation: 'log-action', params, fail: 'ignore' } }
})
