// Reads EDN text. It knows no tags but #uuid and #inst. The text may come from a stranger, so reading takes linear time.
import { isUuid } from '../ids'
import { log } from '../log'
import { printEdn } from './print'
import { type Edn, EdnLiteral, EdnUuid, isKeywordName, Keyword } from './values'

type Cursor = { readonly text: string; position: number; depth: number }

/** Whatever walks a value does so by recursion, which a deeper one could overflow. */
const maxDepth = 100

// Blanks and comments, then a bracket, an opening quote, the discard sign, a character, or a word.
const tokenPattern = /(?:[\s,]|;.*(?!.))*(#[{_]|[()[\]{}"]|\\\S\w*|[^\s,;()[\]{}"\\]+)/y
const textPiecePattern = /([^"\\]*)(?:"|\\(u[\da-fA-F]{4}|[trnbf"\\]))/y
const numberPattern = /^[+-]?(?:0|[1-9]\d*)(?:N|(?:\.\d*)?(?:[eE][+-]?\d+)?M?)$/
const symbolOrCharacterPattern = /^(?:\\|(?![+.-]?\d)[^#:()[\]{}^@~`])/
const instantPattern = /^(\d{4}-\d\d-\d\d)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/

const constants: Record<string, Edn> = {
  nil: null,
  true: true,
  false: false,
  '##NaN': Number.NaN,
  '##Inf': Number.POSITIVE_INFINITY,
  '##-Inf': Number.NEGATIVE_INFINITY,
}

/** The first value of the text. Throws when that is malformed or cut off. */
export function readEdn(text: string): Edn {
  return readNext({ text, position: 0, depth: 0 })
}

export function safeReadString(text: string): Edn {
  try {
    return readEdn(text)
  } catch (error) {
    log.warn('safe-read-string', error)
    return null
  }
}

/** Names the place and never the text, which may hold a token. */
function fail(cursor: Cursor, problem: string): never {
  throw new SyntaxError(`EDN: ${problem} at position ${cursor.position}`)
}

function take(cursor: Cursor, pattern: RegExp, problem: string): RegExpExecArray {
  pattern.lastIndex = cursor.position
  const match = pattern.exec(cursor.text) ?? fail(cursor, problem)
  cursor.position = pattern.lastIndex
  return match
}

function takeToken(cursor: Cursor): string {
  for (;;) {
    const [, token = ''] = take(cursor, tokenPattern, 'unexpected end')
    if (token !== '#_') return token
    readDeeper(cursor, readNext)
  }
}

function readNext(cursor: Cursor): Edn {
  return readValue(cursor, takeToken(cursor))
}

function readDeeper<T>(cursor: Cursor, read: (cursor: Cursor) => T): T {
  if (++cursor.depth > maxDepth) fail(cursor, 'nested too deeply')
  const value = read(cursor)
  cursor.depth--
  return value
}

function readValue(cursor: Cursor, token: string): Edn {
  if (token === '"') return readText(cursor)
  if (token === '[') return readItems(cursor, ']')
  if (token === '(') return readItems(cursor, ')')
  if (token === '{') return readMap(cursor)
  if (token === '#{') return new Set(requireDistinct(cursor, readItems(cursor, '}')))
  if (token === '#uuid') return readDeeper(cursor, readUuid)
  if (token === '#inst') return readDeeper(cursor, readInstant)
  if (token.startsWith('#:') && readDeeper(cursor, takeToken) === '{') return readMap(cursor, token.slice(2))
  if (token.startsWith(':') && isKeywordName(token.slice(1))) return new Keyword(token.slice(1))
  if (numberPattern.test(token)) return Number.parseFloat(token)
  if (Object.hasOwn(constants, token)) return constants[token] as Edn
  return symbolOrCharacterPattern.test(token) ? new EdnLiteral(token) : fail(cursor, 'unexpected sign or word')
}

function readText(cursor: Cursor): string {
  let text = ''
  for (;;) {
    const [, plain, escaped] = take(cursor, textPiecePattern, 'unfinished text or unknown escape')
    if (escaped === undefined) return text + plain
    text += plain + JSON.parse(`"\\${escaped}"`)
  }
}

function readItems(cursor: Cursor, closer: string): Edn[] {
  return readDeeper(cursor, () => {
    const items: Edn[] = []
    for (let token = takeToken(cursor); token !== closer; token = takeToken(cursor))
      items.push(readValue(cursor, token))
    return items
  })
}

const isCollection = (value: Edn) => Array.isArray(value) || value instanceof Set || value instanceof Map

/** Collections are not compared: that would walk a deeply nested one again at each level around it. */
function requireDistinct(cursor: Cursor, items: Edn[]): Edn[] {
  const scalars = items.filter((item) => !isCollection(item))
  return new Set(scalars.map(printEdn)).size === scalars.length ? items : fail(cursor, 'duplicate key')
}

/** `#:a{:b 1}` is short for `{:a/b 1}`. */
function readMap(cursor: Cursor, namespace?: string): Map<Edn, Edn> {
  const items = readItems(cursor, '}')
  if (items.length % 2 !== 0) fail(cursor, 'key without a value')
  const keys = items.filter((_, i) => i % 2 === 0).map((key) => (namespace ? qualify(key, namespace) : key))
  return new Map(requireDistinct(cursor, keys).map((key, i) => [key, items[2 * i + 1] as Edn]))
}

function qualify(key: Edn, namespace: string): Edn {
  if (!(key instanceof Keyword)) return key
  return new Keyword(key.name.includes('/') ? key.name.replace(/^_\//, '') : `${namespace}/${key.name}`)
}

function readUuid(cursor: Cursor): EdnUuid {
  const text = readNext(cursor)
  return isUuid(text) ? new EdnUuid(text) : fail(cursor, 'invalid uuid')
}

function readInstant(cursor: Cursor): Date {
  const text = readNext(cursor)
  const [whole, day, zone] = (typeof text === 'string' && instantPattern.exec(text)) || fail(cursor, 'invalid instant')
  // Left to itself, Date takes a time without a zone for local time, and 30 February for a day in March.
  const date = new Date(zone || whole === day ? whole : `${whole}Z`)
  const isReal = !Number.isNaN(date.getTime()) && new Date(`${day}`).toJSON()?.startsWith(`${day}`)
  return isReal ? date : fail(cursor, 'invalid instant')
}
