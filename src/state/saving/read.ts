// Turns what a saved file holds into the value that its schema describes: our own keys, and nothing that is in flight.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import { findField, isOptional, type Parsed, type Schema } from '../../model/schema'
import { compileBy, forKinds, getFields, type Node, plainKinds, untypedKinds } from './nodes'

/**
 * A value of the wrong shape passes through unchanged, for the check to refuse. `initial` is the initial value of the
 * same place, from which a record takes the keys that the file lacks: the file may be older than those keys.
 */
type Read = (saved: unknown, initial?: unknown) => unknown

const keep: Read = (saved) => saved

/** Those of uploads that go on are put back by `withPlaceholders`. */
function isPlaceholder(saved: unknown): boolean {
  return isPlaceholderPath(typeof saved === 'string' ? saved : (saved as { path?: string } | null)?.path)
}

function readOr(nothing: null | undefined) {
  return ({ wrapped }: Node): Read => {
    const read = getReader(wrapped)
    const takesNull = nothing === null || v.is(wrapped, null)
    return (saved, initial) => {
      if (saved === null || isPlaceholder(saved)) return takesNull ? null : undefined
      return read(saved, initial)
    }
  }
}

function readItems({ item }: Node): Read {
  const read = getReader(item)
  return (saved) => {
    if (!Array.isArray(saved) && !(saved instanceof Set)) return saved
    const items: unknown[] = []
    for (const one of saved) if (!isPlaceholder(one)) items.push(read(one))
    return items
  }
}

function readTuple({ items, rest }: Node): Read {
  const readers = items.map(getReader)
  const readRest = rest ? getReader(rest) : keep
  return (saved) => (Array.isArray(saved) ? saved.map((item, i) => (readers[i] ?? readRest)(item)) : saved)
}

function readMap({ key, value }: Node): Read {
  getReader(key)
  const read = getReader(value)
  return (saved) =>
    isObject(saved) ? Object.fromEntries(Object.entries(saved).map(([name, item]) => [name, read(item)])) : saved
}

function readRecord(node: Node): Read {
  const fields = getFields(node)
  const inlined = fields.find((field) => field.node.isInlined)
  const readInlined = inlined && getReader(inlined.node)
  const fixed = fields.filter((field) => field.node.isUnsaved || field.node.isRestarted)
  const named = fields.filter((field) => field !== inlined && !fixed.includes(field))
  const readers = new Map(named.map(({ key, savedKey, node }) => [savedKey, { key, read: getReader(node) }]))
  const required = named.filter((field) => !isOptional(field.node))
  const ignoredKeys = new Set(fixed.flatMap(({ key, savedKey }) => [key, savedKey]))
  // A closed record drops the keys that it does not know, such as the partial mark or what an older client kept.
  const isClosed = node.rest?.key.type === 'never'
  const readOther = node.rest ? getReader(node.rest.value) : keep

  return (saved, initial = node.initialValue) => {
    if (!isObject(saved)) return saved
    const record: Record<string, unknown> = {}
    const others: Record<string, unknown> = inlined ? {} : record
    for (const savedKey in saved) {
      const field = readers.get(savedKey)
      if (field) {
        const value = field.read(saved[savedKey], initial && findField(initial, field.key))
        if (value !== undefined) record[field.key] = value
      } else if (inlined || !(isClosed || ignoredKeys.has(savedKey))) others[savedKey] = readOther(saved[savedKey])
    }
    if (inlined) record[inlined.key] = readInlined?.(others)
    for (const { key, node } of fixed) if (node.restoredAs !== undefined) record[key] = node.restoredAs
    if (initial) for (const { key } of required) if (!(key in record)) record[key] = findField(initial, key)
    return record
  }
}

/** `fits` judges a value with our own keys, so each form is read until one fits what it gave. */
function readAlternatives(forms: Node[], fits: (value: unknown, index: number) => boolean): Read {
  const readers = forms.map(getReader)
  return (saved) => {
    if (typeof saved !== 'object') return saved
    for (const [index, read] of readers.entries()) {
      const value = read(saved)
      if (fits(value, index)) return value
    }
    return saved
  }
}

/** Some keys of some records. What no longer fits is dropped, because nothing checks a snapshot when it is put back. */
function readPart(node: Node, saved: unknown): unknown {
  if (!isObject(saved) || (node.type !== 'record' && node.type !== 'map')) {
    const result = v.safeParse(node, getReader(node)(saved))
    return result.success ? result.output : undefined
  }
  const fields = node.type === 'record' ? getFields(node) : []
  const entries = Object.entries(saved).map(([savedKey, item]) => {
    if (node.type === 'map') return [savedKey, readPart(node.value, item)]
    const field = fields.find((one) => one.savedKey === savedKey)
    return [field?.key, field && (field.node.isRestarted ? undefined : readPart(field.node, item))]
  })
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined))
}

const getReaderOfKind = compileBy<Read>({
  ...forKinds([...plainKinds, ...untypedKinds, 'uuid', 'keyword', 'instant', 'composite_key'], () => keep),
  snapshot: (node) => (saved) => readPart(node.getter(), saved),
  lazy: (node) => (saved) => getReader(node.getter())(saved),
  optional: readOr(undefined),
  nullable: readOr(null),
  nullish: readOr(null),
  array: readItems,
  set: readItems,
  tuple: readTuple,
  strict_tuple: readTuple,
  tuple_with_rest: readTuple,
  map: readMap,
  dict: readMap,
  record: readRecord,
  one_of({ forms, choose }) {
    const names = Object.keys(forms)
    return readAlternatives(Object.values(forms), (value, index) => String(choose(value)) === names[index])
  },
  union: ({ options }) => readAlternatives(options, (value, index) => v.is(options[index] as Node, value)),
})

function getReader(schema: Schema): Read {
  const read = getReaderOfKind(schema)
  const { mend } = schema as Node
  return mend ? (saved, initial) => mend(read(saved, initial)) : read
}

/** Takes what `readPlainEdn` gave. The problems name places and never values, which may be somebody's text. */
export function readSaved<Value>(schema: Schema<Value>, saved: unknown): Parsed<Value> {
  const result = v.safeParse(schema, getReader(schema)(saved))
  if (result.success) return { ok: true, value: result.output }
  return { ok: false, problems: result.issues.map((issue) => `${v.getDotPath(issue)}: expected ${issue.expected}`) }
}
