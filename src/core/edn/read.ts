// Reads EDN text. It knows no tags but #uuid and #inst. The text may come from a stranger, so reading takes linear time.
import { isUuid } from '../ids'
import { toKey } from '../json'
import { isObject } from '../values'
import { printEdn } from './print'
import { type Edn, EdnLiteral, EdnUuid, isKeywordName, Keyword } from './values'

/** What becomes of the kinds of value that JavaScript lacks. */
interface Forms {
  toKeyword(name: string): unknown
  toUuid(text: string): unknown
  /** Keys and values take turns among the items. */
  toMap(items: unknown[], cursor: Cursor): unknown
}

interface Cursor {
  readonly text: string
  readonly forms: Forms
  /** The value of each word met so far. A saved state repeats its few hundred keywords thousands of times. */
  readonly words: Map<string, unknown>
  position: number
  depth: number
}

/** Whatever walks a value does so by recursion, which a deeper one could overflow. */
const maxDepth = 100

const wordPattern = /\\\S\w*|[^\s,;()[\]{}"\\]+/y
const plainUuidPattern = /#uuid "[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}"/y
const commentOrBlankPattern = /;.*|\s/y
const textPiecePattern = /([^"\\]*)(?:"|\\(u[\da-fA-F]{4}|[trnbf"\\]))/y
const numberPattern = /^[+-]?(?:0|[1-9]\d*)(?:N|(?:\.\d*)?(?:[eE][+-]?\d+)?M?)$/
const symbolOrCharacterPattern = /^(?:\\|(?![+.-]?\d)[^#:()[\]{}^@~`])/
const instantPattern = /^(\d{4}-\d\d-\d\d)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/

const constants: [string, Edn][] = [
  ['nil', null],
  ['true', true],
  ['false', false],
  ['##NaN', Number.NaN],
  ['##Inf', Number.POSITIVE_INFINITY],
  ['##-Inf', Number.NEGATIVE_INFINITY],
]

const exactForms: Forms = {
  toKeyword: (name) => new Keyword(name),
  toUuid: (text) => new EdnUuid(text),
  toMap(items, cursor) {
    const keys = items.filter((_, i) => i % 2 === 0)
    return new Map(requireDistinct(cursor, keys).map((key, i) => [key, items[2 * i + 1]]))
  },
}

const plainForms: Forms = {
  toKeyword: (name) => name,
  toUuid: (text) => text,
  toMap(items) {
    const map: Record<string, unknown> = {}
    for (let i = 0; i < items.length; i += 2) {
      const key = items[i]
      if (key !== '__proto__') map[typeof key === 'string' ? key : toKey(key)] = items[i + 1]
    }
    return map
  },
}

function read(text: string, forms: Forms): unknown {
  return readValue({ text, forms, words: new Map(constants), position: 0, depth: 0 })
}

/** The first value of the text. Throws when that is malformed or cut off. */
export function readEdn(text: string): Edn {
  return read(text, exactForms) as Edn
}

/**
 * The same in the forms that the state has: keywords and uuids are texts, and maps are objects. A key that is no text
 * goes through `toKey`. This is for our own files: keys nested in keys would take more than linear time.
 */
export function readPlainEdn(text: string): unknown {
  return read(text, plainForms)
}

/** Names the place and never the text, which may hold a token. */
function fail(cursor: Cursor, problem: string): never {
  throw new SyntaxError(`EDN: ${problem} at position ${cursor.position}`)
}

function skip(cursor: Cursor, pattern: RegExp): boolean {
  pattern.lastIndex = cursor.position
  const isThere = pattern.test(cursor.text)
  if (isThere) cursor.position = pattern.lastIndex
  return isThere
}

/** Moves past blanks, comments and discarded values, and gives the sign that follows them. */
function peek(cursor: Cursor): string {
  for (;;) {
    const sign = cursor.text[cursor.position] ?? fail(cursor, 'unexpected end')
    if (sign === ' ' || sign === ',') cursor.position++
    else if (sign === '#' && cursor.text[cursor.position + 1] === '_') {
      cursor.position += 2
      readDeeper(cursor, readValue)
    } else {
      const code = sign.charCodeAt(0)
      const mayBeBlank = code < 32 || code > 126 || sign === ';'
      if (!mayBeBlank || !skip(cursor, commentOrBlankPattern)) return sign
    }
  }
}

function readDeeper<T>(cursor: Cursor, read: (cursor: Cursor) => T): T {
  if (++cursor.depth > maxDepth) fail(cursor, 'nested too deeply')
  const value = read(cursor)
  cursor.depth--
  return value
}

function readValue(cursor: Cursor): unknown {
  const sign = peek(cursor)
  if (sign === '"') return readText(cursor)
  if (sign === '{') return readMap(cursor)
  if (sign === '[') return readItems(cursor, ']')
  if (sign === '(') return readItems(cursor, ')')
  if (sign === '#' && cursor.text[cursor.position + 1] === '{') {
    cursor.position++
    return new Set(requireDistinct(cursor, readItems(cursor, '}')))
  }
  const start = cursor.position
  // A saved state holds thousands of uuids, nearly all in this one form.
  if (sign === '#' && skip(cursor, plainUuidPattern))
    return cursor.forms.toUuid(cursor.text.slice(start + '#uuid "'.length, cursor.position - 1))
  if (!skip(cursor, wordPattern)) fail(cursor, 'unexpected sign or word')
  const word = cursor.text.slice(start, cursor.position)
  if (sign === '#') {
    if (word === '#uuid') return readDeeper(cursor, readUuid)
    if (word === '#inst') return readDeeper(cursor, readInstant)
    if (word[1] === ':' && readDeeper(cursor, peek) === '{') return readMap(cursor, word.slice(2))
  }
  let value = cursor.words.get(word)
  if (value === undefined) {
    value = parseWord(cursor, word)
    cursor.words.set(word, value)
  }
  return value
}

function parseWord(cursor: Cursor, word: string): unknown {
  if (word.startsWith(':') && isKeywordName(word.slice(1))) return cursor.forms.toKeyword(word.slice(1))
  if (numberPattern.test(word)) return Number.parseFloat(word)
  return symbolOrCharacterPattern.test(word) ? new EdnLiteral(word) : fail(cursor, 'unexpected sign or word')
}

function readText(cursor: Cursor): string {
  const end = cursor.text.indexOf('"', ++cursor.position)
  const upToQuote = cursor.text.slice(cursor.position, end)
  if (end === -1 || upToQuote.includes('\\')) return readEscapedText(cursor)
  cursor.position = end + 1
  return upToQuote
}

function readEscapedText(cursor: Cursor): string {
  let text = ''
  for (;;) {
    textPiecePattern.lastIndex = cursor.position
    const [, plain, escaped] = textPiecePattern.exec(cursor.text) ?? fail(cursor, 'unfinished text or unknown escape')
    cursor.position = textPiecePattern.lastIndex
    if (escaped === undefined) return text + plain
    text += plain + JSON.parse(`"\\${escaped}"`)
  }
}

/** The cursor stands on the opening bracket. */
function readItems(cursor: Cursor, closer: string): unknown[] {
  if (++cursor.depth > maxDepth) fail(cursor, 'nested too deeply')
  const items: unknown[] = []
  cursor.position++
  while (peek(cursor) !== closer) items.push(readValue(cursor))
  cursor.position++
  cursor.depth--
  return items
}

const isCollection = (value: unknown) =>
  Array.isArray(value) || value instanceof Set || value instanceof Map || isObject(value)

/** Collections are not compared: that would walk a deeply nested one again at each level around it. */
function requireDistinct(cursor: Cursor, items: unknown[]): unknown[] {
  const scalars = items.filter((item) => !isCollection(item))
  return new Set(scalars.map(printEdn)).size === scalars.length ? items : fail(cursor, 'duplicate key')
}

/** `#:a{:b 1}` is short for `{:a/b 1}`. */
function readMap(cursor: Cursor, namespace?: string): unknown {
  const items = readItems(cursor, '}')
  if (items.length % 2 !== 0) fail(cursor, 'key without a value')
  const qualified = namespace ? items.map((item, i) => (i % 2 === 0 ? qualify(cursor, item, namespace) : item)) : items
  return cursor.forms.toMap(qualified, cursor)
}

function qualify({ forms }: Cursor, key: unknown, namespace: string): unknown {
  const name = key instanceof Keyword ? key.name : forms === plainForms ? key : undefined
  if (typeof name !== 'string') return key
  return forms.toKeyword(name.includes('/') ? name.replace(/^_\//, '') : `${namespace}/${name}`)
}

function readUuid(cursor: Cursor): unknown {
  const text = readValue(cursor)
  return isUuid(text) ? cursor.forms.toUuid(text) : fail(cursor, 'invalid uuid')
}

function readInstant(cursor: Cursor): Date {
  const text = readValue(cursor)
  const [whole, day = '', zone] =
    (typeof text === 'string' && instantPattern.exec(text)) || fail(cursor, 'invalid instant')
  // Left to itself, Date takes a time without a zone for local time, and 30 February for a day in March.
  const date = new Date(zone || whole === day ? whole : `${whole}Z`)
  const isReal = !Number.isNaN(date.getTime()) && (day.slice(8) <= '28' || new Date(day).toJSON()?.startsWith(day))
  return isReal ? date : fail(cursor, 'invalid instant')
}
