// The log, and the one place where secrets are kept out of it.
import { Dict } from './dict'
import { isObject } from './values'

const levels = ['debug', 'info', 'warn', 'error'] as const
type LogLevel = (typeof levels)[number]
type LogWriter = (level: LogLevel, parts: unknown[]) => void

let threshold = levels.indexOf('info')
let write: LogWriter = (level, parts) => console[level](...parts)
let errorWatcher: ((error: Error) => void) | undefined
const secrets = new Set<string>()

export function setLogLevel(level: LogLevel): void {
  threshold = levels.indexOf(level)
}

export function setLogWriter(writer: LogWriter): void {
  write = writer
}

/** The watcher gets each Error that is logged at the level `error`. */
export function watchErrors(watcher: (error: Error) => void): void {
  errorWatcher = watcher
}

/** From now on this text is hidden wherever it stands, also where no field name gives it away. */
export function hideFromLog(secret: string): void {
  if (secret !== '') secrets.add(secret)
}

const hidden = '<hidden>'
/** A field whose name ends in "body" holds what somebody wrote. */
const secretName = /token|password|api[-_]?key|authorization|authaddr|body$/i
const secretsInText = [
  // The query of an address.
  /(\?)[\w%.-]+=[^#\s"]*/g,
  /((?:token|password|api[-_]?key)=)[^&#\s]*/gi,
  /((?:token|password|api[-_]?key|body)"\s*:\s*")(?:\\.|[^"\\])*/gi,
]

export function redactText(text: string): string {
  let safe = text
  for (const pattern of secretsInText) safe = safe.replace(pattern, `$1${hidden}`)
  for (const secret of secrets) safe = safe.replaceAll(secret, hidden)
  return safe
}

/** Always a copy, so that a console which shows objects lazily cannot reach the original. */
function redact(value: unknown, depth: number): unknown {
  if (typeof value === 'string') return redactText(value)
  if (typeof value !== 'object' || value === null || value instanceof Date) return value
  if (depth > 10) return '…'
  const deeper = (item: unknown) => redact(item, depth + 1)
  if (Array.isArray(value) || value instanceof Set) return [...value].map(deeper)
  if (value instanceof Error) return redactText(`${value}\n${value.stack ?? ''}`)
  if (value instanceof Dict) return `Dict of ${value.size}`
  if (!isObject(value)) return Object.prototype.toString.call(value)
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, secretName.test(key) && item ? hidden : deeper(item)]),
  )
}

function atLevel(level: LogLevel) {
  const rank = levels.indexOf(level)
  return (...parts: unknown[]): void => {
    if (rank >= threshold) write(level, redact(parts, 0) as unknown[])
    if (level === 'error') for (const part of parts) if (part instanceof Error) errorWatcher?.(part)
  }
}

export const log = { debug: atLevel('debug'), info: atLevel('info'), warn: atLevel('warn'), error: atLevel('error') }
