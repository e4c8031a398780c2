// How a call to the service can fail, what a person is told of it, and when it is made again.
import { isObject } from '../../core/values'

export type ApiFailure =
  | {
      kind: 'http'
      /** 0 when no answer came: a time-out or a network failure. */
      status: number
      statusText: string
      headers: Record<string, string>
      /** The body is one or the other, as its content type says. */
      responseText?: string
      responseJson?: unknown
    }
  | { kind: 'connection' }
  | { kind: 'ajax'; status?: number; responseJson?: unknown }
  // An unreadable reply may hold anything, and failures end up in the log: so these two do not carry it.
  | { kind: 'json-parse' }
  | { kind: 'coercion'; problems: string[] }
  | { kind: 'open-ws'; reason: 'timeout' | 'error' }
  | { kind: 'no-file-transfer'; message: string }
  | { kind: 'cancelled'; operation: string }

export const serverFailureText = 'Server failure :('

export function isUnauthorized(failure: ApiFailure): boolean {
  return 'status' in failure && failure.status === 401
}

export function isNotFound(failure: ApiFailure): boolean {
  return failure.kind === 'http' && failure.status === 404
}

/**
 * In answer to a create: an earlier attempt of ours has arrived. Either its client id is taken, which is random, or a 303
 * points to what it has created.
 */
export function isConflict(failure: ApiFailure): boolean {
  return 'status' in failure && (failure.status === 409 || failure.status === 303)
}

export function isInfectedUpload(failure: ApiFailure): boolean {
  const reply = 'status' in failure && failure.status === 422 && failure.responseJson
  return isObject(reply) && reply.reason === 'virus-detected'
}

export function describeApiFailure(failure: ApiFailure, supportAddress: string): string {
  const supportNotice = `hmm something’s wrong - contact ${supportAddress} for help`
  if ('status' in failure && failure.status === 422) {
    return `Upload failed: ${(isObject(failure.responseJson) && failure.responseJson.reason) || ''}`
  }
  switch (failure.kind) {
    case 'http':
      if (failure.status === 400) return supportNotice
      return failure.status === 403 ? 'There was an error.' : 'There was a Network error'
    case 'coercion':
      return supportNotice
    case 'connection':
      return 'Failed - not connected to WiFi'
    default:
      return serverFailureText
  }
}

/** The service has understood the request and declined it. Asking again would change nothing. */
export function isRefusal(failure: ApiFailure): boolean {
  const asksToWait = (status: number) => status === 408 || status === 429
  return failure.kind === 'http' && failure.status >= 400 && failure.status < 500 && !asksToWait(failure.status)
}

const firstRetryMs = 1000
const longestRetryMs = 30_000

/** How long to wait before asking again for something that has failed this many times in a row. */
export function getRetryDelayMs(failures: number): number {
  return Math.min(longestRetryMs, firstRetryMs * 2 ** (failures - 1))
}
