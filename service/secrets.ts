// Keeps tokens and passwords out of the log and out of the list of requests.
import { isObject } from '../src/core/values'
import type { Data } from './data'

const hidden = '<hidden>'

export function hideSecretFields(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(hideSecretFields)
  if (!isObject(value)) return value
  const isSecret = (key: string) => /token|password|api[-_]?key|authaddr/i.test(key)
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, isSecret(key) && item ? hidden : hideSecretFields(item)]),
  )
}

/** Invitations and confirmations are addressed by their token. */
export function hideSecretSegments(data: Data, path: string): string {
  let safe = path.replace(/\b(invites|confirmations)\/[^/]+/g, `$1/${hidden}`)
  for (const token of data.loginsByToken.keys()) safe = safe.replaceAll(token, hidden)
  const passwords = data.accounts.map(({ password }) => password)
  return safe.replace(/[^/]+/g, (segment) => (passwords.includes(segment) ? hidden : segment))
}
