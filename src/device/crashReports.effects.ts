// Reports crashes, when the deployment names a crash-report project. Only then is the reporting library loaded.
import { onEffect } from '../core/events'
import { loadPart } from '../core/loadPart'
import { log, watchErrors } from '../core/log'
import { getSetting } from '../core/settings'
import type { Uuid } from '../model/schema'
import type { CrashReporter } from './crashReporter'

declare module '../core/events' {
  interface Effects {
    /** `email` is the id that was typed to sign in, whatever its form. */
    setCrashReportUser: { id: Uuid; email?: string } | null
    setCrashReportPushToken: string
  }
}

let loading: Promise<CrashReporter | undefined> | undefined

/** Work that comes while the library loads waits for it. */
function report(work: (reporter: CrashReporter) => void): void {
  void loading?.then((reporter) => reporter && work(reporter))
}

export function initCrashReports(): void {
  const dsn = getSetting('sentry-dsn')
  if (dsn === '') {
    log.info('sentry NOT configured: (empty? env/sentry-dsn)')
    return
  }
  loading = loadPart(() => import('./crashReporter'))
    .then(({ startCrashReporter }) => startCrashReporter(dsn, getSetting('scripts-url')))
    .catch((error) => void log.warn('Crash reports could not be started', error))
  // The queue and the error boundaries catch what is thrown and log it, so the library would never see it.
  watchErrors((error) => report((reporter) => reporter.captureException(error)))
}

onEffect('setCrashReportUser', (user) => report((reporter) => reporter.setUser(user)))
onEffect('setCrashReportPushToken', (token) => report((reporter) => reporter.setTag('push.token', token)))
