// Warnings: anything may raise one, and each goes by itself.
import { keepOutOfLog, onEvent } from '../../core/events'
import { getSetting } from '../../core/settings'
import { type ApiFailure, describeApiFailure, isUnauthorized, serverFailureText } from '../../model/api/failure'
import type { Warning } from '../../state/notices'

declare module '../../core/events' {
  interface Events {
    warn: [warning: Omit<Warning, 'id'>]
    'timeout-warning': [id: string]
    /** The line on the splash page. */
    info: [text: string]
    fail: []
    /** The default notice, for a failure that its caller has no words for. */
    'report-api-failure': [failure: ApiFailure]
  }
}

// A notice may quote somebody's address or phone number.
keepOutOfLog('warn')

const shownForMs = 3000
/** A link takes time to tap. */
const linkShownForMs = 15_000

onEvent('warn', ({ state, newId }, warning) => {
  const id = `warn_${newId()}`
  return {
    state: { ...state, warnings: [...(state.warnings ?? []), { ...warning, id }] },
    dispatchLater: { event: ['timeout-warning', id], delay: warning.href ? linkShownForMs : shownForMs },
  }
})

onEvent('timeout-warning', ({ state }, id) => ({
  state: { ...state, warnings: state.warnings?.filter((warning) => warning.id !== id) ?? null },
}))

onEvent('info', ({ state }, info) => ({ state: { ...state, info } }))

onEvent('fail', () => ({ dispatch: ['warn', { level: 'warning', message: serverFailureText }] }))

onEvent('report-api-failure', ({ state }, failure) => {
  // Somebody was just signed out. If that is news to them, they are told in other words.
  if (isUnauthorized(failure) && state.user.endedId !== undefined) return undefined
  return { dispatch: ['warn', { level: 'warning', message: describeApiFailure(failure, getSetting('support-email')) }] }
})
