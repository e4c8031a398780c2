// Writes a value as the EDN text of a saved file. Its schema says which texts are keywords and uuids, and names its keys.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import { printEdn } from '../../core/edn/print'
import { Keyword } from '../../core/edn/values'
import { isUuid } from '../../core/ids'
import { isObject } from '../../core/values'
import { isOptional, type Schema } from '../../model/schema'
import type { PersistencePartial } from '../pruning'
import { compileBy, type Field, forKinds, getFields, type Node, plainKinds, untypedKinds } from './nodes'

/**
 * Gives undefined for a value that could not be read back: an invalid date, or whatever requires one. The nearest place
 * around it that can do without the value holds nil, or leaves the value out.
 */
// biome-ignore lint/suspicious/noExplicitAny: only the schema knows the value's type
type Write = (value: any) => string | undefined

/** JSON's escapes are EDN's too, and they keep half a surrogate pair intact in a file. */
const writePlain = (value: unknown) => (typeof value === 'string' ? JSON.stringify(value) : printEdn(value))
const writeKeyword = (name: string) => printEdn(new Keyword(name))
const writeUuid = (id: string) => `#uuid "${id}"`

function writeInstant(date: Date): string | undefined {
  const text = printEdn(date)
  return text === 'nil' ? undefined : text
}

function join(opener: string, items: Iterable<string | undefined>, closer: string): string {
  let text = ''
  for (const item of items) if (item !== undefined) text += text === '' ? item : ` ${item}`
  return opener + text + closer
}

function writePair(key: string | undefined, value: string | undefined): string | undefined {
  return key === undefined || value === undefined ? undefined : `${key} ${value}`
}

const isPasswordKey = (key: string) => /password(?:[-_]?confirmation)?$/i.test(key)

/** For the service's free-form JSON. A text stays a text unless it is a uuid, and is read back as the same text. */
function writeUntyped(value: unknown): string {
  if (isUuid(value)) return writeUuid(value)
  if (Array.isArray(value)) return join('[', value.map(writeUntyped), ']')
  if (value instanceof Set) return join('#{', [...value].map(writeUntyped), '}')
  if (!isObject(value) && !(value instanceof Dict)) return writePlain(value)
  return join('{', getEntries(value).map(writeUntypedPair), '}')
}

function writeUntypedPair([key, value]: [string, unknown]): string | undefined {
  if (value === undefined || isPasswordKey(key)) return undefined
  return writePair(isUuid(key) ? writeUuid(key) : writeKeyword(key), writeUntyped(value))
}

function getEntries(map: object): [string, unknown][] {
  return map instanceof Dict ? [...map.entries()] : Object.entries(map)
}

function writeOrNil({ wrapped }: Node): Write {
  const write = getWriter(wrapped)
  return (value) => (value === null || value === undefined ? 'nil' : (write(value) ?? 'nil'))
}

function writeItems(opener: string, closer: string) {
  return ({ item }: Node): Write => {
    const write = getWriter(item)
    return (items) => join(opener, Array.from(items, write), closer)
  }
}

function writeTuple({ items, rest }: Node): Write {
  const writers = items.map(getWriter)
  const writeRest = rest ? getWriter(rest) : writeUntyped
  return (values: unknown[]) => {
    const texts = values.map((value, i) => (writers[i] ?? writeRest)(value))
    return texts.includes(undefined) ? undefined : join('[', texts, ']')
  }
}

function compilePair({ key, value }: Node): (entry: [string, unknown]) => string | undefined {
  const [writeKey, writeValue] = [getWriter(key), getWriter(value)]
  return ([name, item]) =>
    item === undefined ? undefined : writePair(key.type === 'integer' ? name : writeKey(name), writeValue(item))
}

function writeMap(node: Node): Write {
  const write = compilePair(node)
  return (map) => join('{', getEntries(map).map(write), '}')
}

/** How a list was cut. Nothing here reads the mark, but it belongs to the file's format. */
function writePartialMark(listKey: string, { maxItems, whichEnd }: PersistencePartial): string {
  const mark = ':mg-webui.db.persistence'
  return (
    `${mark}/partial {${mark}/target-path [:${listKey} :showing] ${mark}/max-items ${maxItems} ` +
    `${mark}/which-end ${mark}/${whichEnd} ${mark}/overrides {[:${listKey} :in-flight?] false}}`
  )
}

/** Gives the field's key and value, the empty text to leave the field out, or undefined when the record is lost with it. */
function compileField({ key, savedKey = '', node }: Field): Write {
  if (node.isUnsaved) return () => ''
  const write = getWriter(node)
  if (node.isInlined) return (value) => write(value)?.slice(1, -1)
  const before = `${node.partial ? `${writePartialMark(savedKey, node.partial)} ` : ''}${writeKeyword(savedKey)} `
  const whenLost = isOptional(node) ? '' : undefined
  const writeField: Write = (value) => {
    const text = value === undefined ? undefined : write(value)
    return text === undefined ? whenLost : before + text
  }
  if (node.isRestarted) return () => writeField(node.restoredAs)
  // A flag with such a name is no password, though its schema reads texts too.
  const isPassword = isPasswordKey(key) && v.is(node, 'a password') && !v.is(node, true)
  // No password is saved. Where the record needs its field, the field is empty.
  return isPassword ? () => whenLost ?? writeField(v.is(node, null) ? null : '') : writeField
}

function writeRecord(node: Node): Write {
  const fields = new Map(getFields(node).map((field) => [field.key, compileField(field)]))
  const writeOther = node.rest && node.rest.key.type !== 'never' ? compilePair(node.rest) : writeUntypedPair
  return (record) => {
    let text = ''
    for (const key in record) {
      const value = record[key]
      if (value === undefined) continue
      const write = fields.get(key)
      const field = write ? write(value) : (writeOther([key, value]) ?? '')
      if (field === undefined) return undefined
      if (field !== '') text += text === '' ? field : ` ${field}`
    }
    return `{${text}}`
  }
}

const getWriter: (schema: Schema) => Write = compileBy<Write>({
  ...forKinds(plainKinds, () => writePlain),
  ...forKinds(untypedKinds, () => writeUntyped),
  uuid: () => writeUuid,
  keyword: () => writeKeyword,
  instant: () => writeInstant,
  composite_key({ content }) {
    const write = getWriter(content)
    return (key) => write(v.parse(content, JSON.parse(key)))
  },
  snapshot: (node) => (value) => getWriter(node.getter())(value),
  lazy: (node) => (value) => getWriter(node.getter())(value),
  optional: ({ wrapped }) => getWriter(wrapped),
  nullable: writeOrNil,
  nullish: writeOrNil,
  array: writeItems('[', ']'),
  set: writeItems('#{', '}'),
  tuple: writeTuple,
  strict_tuple: writeTuple,
  tuple_with_rest: writeTuple,
  map: writeMap,
  dict: writeMap,
  record: writeRecord,
  one_of({ forms, choose }) {
    const writers = new Map(Object.entries(forms).map(([name, form]) => [name, getWriter(form)]))
    return (value) => writers.get(String(choose(value)))?.(value)
  },
  union({ options }) {
    const writers = options.map(getWriter)
    return (value) => writers[options.findIndex((option) => v.is(option, value))]?.(value)
  },
})

/** Throws when the schema has a kind of node that has no spelling. */
export function writeSaved<Value>(schema: Schema<Value>, value: Value): string {
  return getWriter(schema)(value) ?? 'nil'
}
