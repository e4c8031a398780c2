// The user's language and time zone. The start waits for them, so a slow or failing device gets a fallback.
import { onEffect } from '../core/events'
import { log } from '../core/log'
import { withTimeout } from '../core/promises'
import { findFacility, type OnFailure, type OnSuccess } from './bridge'
import { callBridge, type DeviceRoute, routeOutcome } from './outcome'

export interface Localization {
  language: string
  tz: string
}

declare module '../core/events' {
  interface Effects {
    detectLocalization: DeviceRoute<Localization>
  }
}

const fallback: Localization = { language: 'en', tz: 'Europe/London' }
const answerTimeoutMs = 500

type Query<Answer> = (ok: OnSuccess<Answer>, fail: OnFailure) => void

/** Undefined when the device lacks the query, or the query fails. Rejects when the answer takes too long. */
async function ask<Answer>(what: string, query: Query<Answer> | undefined): Promise<Answer | undefined> {
  if (!query) return undefined
  const answer = callBridge(`failed to get ${what}`, query).catch((failure) => void log.warn(failure))
  return withTimeout(answer, answerTimeoutMs, () => new Error(`No ${what} within ${answerTimeoutMs} ms`))
}

async function detectLanguage(): Promise<string | undefined> {
  const facility = findFacility('globalization')
  const answer = await ask('preferred language', facility?.getPreferredLanguage?.bind(facility))
  return answer?.value ?? navigator.language
}

async function detectTimeZone(): Promise<string | null | undefined> {
  const facility = findFacility('globalization')
  return (await ask('date-pattern', facility?.getDatePattern?.bind(facility)))?.iana_timezone
}

/** Never rejects. */
export async function detectLocalization(): Promise<Localization> {
  const [language, tz] = await Promise.all(
    [detectLanguage(), detectTimeZone()].map((value) =>
      value.catch((error) => void log.warn('using fallback:', error)),
    ),
  )
  const ownZone = Intl.DateTimeFormat().resolvedOptions().timeZone
  return { language: language ?? fallback.language, tz: tz ?? (ownZone || fallback.tz) }
}

onEffect('detectLocalization', (route) => routeOutcome(route, detectLocalization))
