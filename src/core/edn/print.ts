// Writes EDN text, spaced and escaped as the service and other clients write it.
import { isObject } from '../values'
import { EdnLiteral, EdnUuid, isKeywordName, Keyword } from './values'

const escapes: Record<string, string> = {
  '"': '\\"',
  '\\': '\\\\',
  '\n': '\\n',
  '\r': '\\r',
  '\t': '\\t',
  '\b': '\\b',
  '\f': '\\f',
}

/** Takes `Edn` values, and plain objects as maps with keyword keys. Throws for anything else. */
export function printEdn(value: unknown): string {
  if (value === null || value === undefined) return 'nil'
  if (typeof value === 'boolean') return String(value)
  if (typeof value === 'number') return printNumber(value)
  if (typeof value === 'string') return printText(value)
  // A name that no keyword can have goes as a text, or it would change the meaning of all that follows.
  if (value instanceof Keyword) return isKeywordName(value.name) ? `:${value.name}` : printText(value.name)
  if (value instanceof EdnUuid) return `#uuid ${printText(value.text)}`
  if (value instanceof EdnLiteral) return value.text
  if (value instanceof Date) return printInstant(value)
  if (Array.isArray(value)) return `[${value.map(printEdn).join(' ')}]`
  if (value instanceof Set) return `#{${[...value].map(printEdn).join(' ')}}`
  if (value instanceof Map) return printMap([...value])
  if (isObject(value)) return printMap(Object.entries(value).map(([key, item]) => [new Keyword(key), item]))
  throw new Error(`EDN has no form for ${Object.prototype.toString.call(value)}`)
}

function printNumber(number: number): string {
  if (Number.isFinite(number)) return String(number)
  if (Number.isNaN(number)) return '##NaN'
  return number > 0 ? '##Inf' : '##-Inf'
}

function printText(text: string): string {
  return `"${text.replace(/["\\\n\r\t\b\f]/g, (sign) => escapes[sign] ?? sign)}"`
}

/** An invalid date, or one whose year has not four digits, could not be read back. */
function printInstant(date: Date): string {
  const year = date.getUTCFullYear()
  return year >= 0 && year <= 9999 ? `#inst "${date.toISOString().replace('Z', '-00:00')}"` : 'nil'
}

function printMap(entries: [unknown, unknown][]): string {
  const present = entries.filter(([, value]) => value !== undefined)
  return `{${present.map(([key, value]) => `${printEdn(key)} ${printEdn(value)}`).join(', ')}}`
}
