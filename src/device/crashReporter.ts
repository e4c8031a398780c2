// Sets the reporting library up, so that a report holds no token, no query of an address and nobody's text.
import { type Breadcrumb, captureException, type ErrorEvent, init, setTag, setUser } from '@sentry/browser'
import { log, redactText } from '../core/log'
import { appBuild } from '../core/settings'

const reporter = { captureException, setTag, setUser }
export type CrashReporter = typeof reporter

declare global {
  /** For the scripts of a page around the app. */
  var Sentry: CrashReporter | undefined
}

/** Frames from the phone's own files and from any web host all point at the one published copy of the scripts. */
function toPublishedName(filename: string, scriptsUrl: string): string {
  const [, path] = filename.match(/^.*[(/](js\/[^?]*)/) ?? []
  return path ? `${scriptsUrl.replace(/\/$/, '')}/${path}` : redactText(filename)
}

/** Of a log line only the opening words stay, which are the program's own. A click would name what was clicked. */
function cleanBreadcrumb({ type, category, level, timestamp, data }: Breadcrumb): Breadcrumb | null {
  const bare = { type, category, level, timestamp } as Breadcrumb
  if (category === 'console') {
    const [words] = data?.arguments ?? []
    return typeof words === 'string' ? { ...bare, message: redactText(words) } : null
  }
  if (category !== 'fetch' && category !== 'xhr') return bare
  return { ...bare, data: { method: data?.method, status_code: data?.status_code, url: redactText(`${data?.url}`) } }
}

function cleanEvent(event: ErrorEvent, scriptsUrl: string): ErrorEvent {
  for (const exception of event.exception?.values ?? []) {
    exception.value &&= redactText(exception.value)
    for (const frame of exception.stacktrace?.frames ?? []) {
      frame.filename &&= toPublishedName(frame.filename, scriptsUrl)
    }
  }
  // The page's path may be a sign-in token, and `extra` holds a copy of a thrown value that is no error.
  const request = { url: location.origin, headers: { 'User-Agent': navigator.userAgent } }
  return { ...event, request, extra: {} }
}

export function startCrashReporter(dsn: string, scriptsUrl: string): CrashReporter {
  init({
    dsn,
    release: `tolvar@${appBuild}`,
    environment: 'production',
    debug: true,
    // Otherwise every visit would be reported, with the user's id.
    integrations: (usual) => usual.filter(({ name }) => name !== 'BrowserSession'),
    maxBreadcrumbs: 25,
    beforeBreadcrumb: cleanBreadcrumb,
    beforeSend: (event) => cleanEvent(event, scriptsUrl),
  })
  globalThis.Sentry = reporter
  log.info('sentry configured')
  return reporter
}
