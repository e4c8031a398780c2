// The one form in which a failure is passed on as a value, whatever the failing facility gave.
import { isObject, isPresent } from '../core/values'

export type ErrorDesc = {
  kind: 'error-desc'
  message: string | undefined
  error: unknown
  data: Record<string, unknown> | undefined
  /** The earlier descriptions of the same failure, newest first. */
  causes: readonly ErrorDesc[]
}

export function isErrorDesc(value: unknown): value is ErrorDesc {
  return isObject(value) && value.kind === 'error-desc'
}

/**
 * A failure that is already described gets the new message and data, and keeps the old ones among its causes. Given
 * alone, a text is the message, and any other value that is no error is the data.
 */
export function describeError(failure: unknown, message?: string, data?: unknown): ErrorDesc {
  const hasContext = isPresent(message) || isPresent(data)
  if (isErrorDesc(failure)) {
    return hasContext ? create(failure.error, message, data, [failure, ...failure.causes]) : failure
  }
  if (failure instanceof Error) {
    return create(failure, message ?? failure.message, data ?? ('data' in failure ? failure.data : undefined))
  }
  if (typeof failure === 'string' && !isPresent(message)) return create(undefined, failure, data)
  if (hasContext) return create(failure, message, data)
  return isPresent(failure)
    ? create(undefined, undefined, failure)
    : describeError(new Error('errdesc: no data given!'))
}

function create(error: unknown, message: string | undefined, data: unknown, causes: ErrorDesc[] = []): ErrorDesc {
  return { kind: 'error-desc', message, error, data: toMap(data), causes }
}

function toMap(data: unknown): ErrorDesc['data'] {
  if (!isPresent(data)) return undefined
  return isObject(data) ? data : { value: data }
}
