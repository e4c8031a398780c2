// The words in which every schema is written. Each reads the service's JSON as well as its own output, and each is a
// plain object whose `type` tells a walker what kind of value it stands for.
// The bundler drops an unused schema only if its builder has the no-side-effects mark, in a line comment of its own.
import * as v from 'valibot'
import { Dict } from '../core/dict'
import { isUuid } from '../core/ids'
import { log } from '../core/log'
import { isObject, isPresent, toSet } from '../core/values'

export type Uuid = string
export type Schema<Output = unknown> = v.GenericSchema<unknown, Output>
export type Infer<S extends Schema> = v.InferOutput<S>

type AsSent<T> = unknown extends T
  ? T
  : T extends Date
    ? T
    : T extends ReadonlySet<infer Item>
      ? ReadonlySet<Item> | readonly Item[]
      : { readonly [Key in keyof T]: AsSent<T[Key]> }

/** What may be sent to somebody who checks it with this schema. Its lists may be read-only, and a set may be a list. */
export type Sendable<S extends Schema> = AsSent<Infer<S>>

type Dataset = { value: unknown; typed?: boolean; issues?: v.BaseIssue<unknown>[] }
type Run = (this: Schema, dataset: Dataset, config: object) => Dataset

// @__NO_SIDE_EFFECTS__
function define<Output, Parts extends object = object>(type: string, parts: Parts, run: Run): Schema<Output> & Parts {
  return Object.assign({ kind: 'schema', type, expects: type, async: false, '~run': run }, parts) as Schema<Output> &
    Parts
}

function runSchema(schema: Schema, dataset: Dataset, config: object): Dataset {
  return schema['~run'](dataset as never, config) as Dataset
}

function refuse(schema: Schema, dataset: Dataset, config: object): Dataset {
  v._addIssue(schema, 'type', dataset as never, config)
  return dataset
}

/** Reads one part of a collection; what is wrong with it becomes an issue of the whole, under the part's key. */
function readPart(schema: Schema, value: unknown, key: string | number, whole: Dataset, config: object): unknown {
  const part = runSchema(schema, { value }, config)
  if (part.issues) {
    const place = { type: 'unknown', origin: 'value', input: whole.value, key, value } as const
    whole.issues ??= []
    for (const issue of part.issues) whole.issues.push({ ...issue, path: [place, ...(issue.path ?? [])] })
  }
  return part.value
}

function finish(dataset: Dataset, value: unknown): Dataset {
  dataset.value = value
  dataset.typed = !dataset.issues
  return dataset
}

/** A single value; `read` refuses it by giving undefined. */
// @__NO_SIDE_EFFECTS__
export function scalar<Output>(type: string, read: (input: unknown) => Output | undefined): Schema<Output> {
  return define(type, {}, function (dataset, config) {
    const value = read(dataset.value)
    return value === undefined ? refuse(this, dataset, config) : finish(dataset, value)
  })
}

export const uuid = scalar<Uuid>('uuid', (input) => (isUuid(input) ? input : undefined))

/** An id that a client has made. The service may give it back in capitals, and the client knows it as it made it. */
export const clientId = scalar<Uuid>('uuid', (input) => (isUuid(input) ? input.toLowerCase() : undefined))

/** An id that stays a text in EDN too. */
export const uuidString = scalar('string', (input) => (isUuid(input) ? input : undefined))

/** Lenient: a text that is no time becomes an invalid date, and passes. */
export const instant = scalar('instant', (input) => {
  if (typeof input === 'string') return new Date(input)
  return input instanceof Date ? input : undefined
})

export const boolean = scalar('boolean', (input) => {
  if (typeof input === 'string') return input.toLowerCase() === 'true'
  return typeof input === 'boolean' ? input : undefined
})

/** For what the service may affirm in any form, such as a record or its id. Only null and false say no. */
export const truthy = scalar('truthy', (input) => input !== false && input !== 'false')

export const string = v.string()

export const nonEmptyString = v.pipe(
  string,
  v.check((text) => text.trim() !== '', 'non-empty-string'),
)

export const integer = scalar('integer', (input) => (Number.isInteger(input) ? (input as number) : undefined))

export const nonNegativeInteger = v.pipe(integer, v.minValue(0))

/** A text in memory and in JSON, but a keyword in EDN. */
export const keyword = scalar('keyword', (input) => (typeof input === 'string' ? input : undefined))

export const namespacedKeyword = v.pipe(keyword, v.regex(/^[^/]+\/./, 'keyword-namespace'))

export const snakeCaseKeyword = v.pipe(keyword, v.regex(/^[a-z][a-z0-9_]*$/, 'snake_case_keyword'))

/** One of the given keywords. Enumerations of texts are `v.picklist`. */
// @__NO_SIDE_EFFECTS__
export function keywordOf<const Options extends readonly string[]>(options: Options) {
  return define<Options[number], { options: Options }>('keyword', { options }, function (dataset, config) {
    return options.includes(dataset.value as string) ? finish(dataset, dataset.value) : refuse(this, dataset, config)
  })
}

type Keyed<Key, Value> = { key: Key; value: Value }

function readEntries(parts: Keyed<Schema, Schema>, entries: [string, unknown][], whole: Dataset, config: object) {
  return entries.map(([key, value]): [string, unknown] => [
    String(readPart(parts.key, parts.key.type === 'integer' ? Number.parseInt(key, 10) : key, key, whole, config)),
    readPart(parts.value, value, key, whole, config),
  ])
}

export type Entries = Record<string, Schema>
export type Fields<E extends Entries> = v.InferOutput<v.ObjectSchema<E, undefined>>
export type RecordSchema<E extends Entries> = Schema<Fields<E>> & {
  readonly entries: E
  readonly rest: Keyed<Schema, Schema> | undefined
}

const missing = v.never('missing required key')
const disallowed = v.never('disallowed key')

/**
 * A record of the service. Fields that it does not name are kept as they came, unless `rest` says what they must be.
 * They stay out of the type, so that a misspelt field does not compile.
 */
// @__NO_SIDE_EFFECTS__
export function record<E extends Entries>(entries: E, rest?: Keyed<Schema, Schema>): RecordSchema<E> {
  let named: [string, Schema][] | undefined
  return define('record', { entries, rest }, function (dataset, config) {
    if (!isObject(dataset.value)) return refuse(this, dataset, config)
    const fields = { ...dataset.value }
    named ??= Object.entries(entries)
    for (const [key, schema] of named) {
      const input = fields[key]
      if (input === undefined && isOptional(schema)) continue
      if (input === null && schema.type === 'nullable') continue
      const isMissing = input === undefined && !('fallback' in schema)
      const output = readPart(isMissing ? missing : schema, input, key, dataset, config)
      // A `setting` that does not fit is left out.
      if (output === undefined) delete fields[key]
      else if (output !== input) fields[key] = output
    }
    const isNamed = (key: string) => Object.hasOwn(entries, key)
    if (!rest || Object.keys(fields).every(isNamed)) return finish(dataset, fields)
    const known = Object.entries(fields).filter(([key]) => isNamed(key))
    const others = Object.entries(fields).filter(([key]) => !isNamed(key))
    return finish(dataset, Object.fromEntries([...known, ...readEntries(rest, others, dataset, config)]))
  })
}

/** A record that refuses fields it does not name. */
// @__NO_SIDE_EFFECTS__
export function closedRecord<E extends Entries>(entries: E): RecordSchema<E> {
  return record(entries, { key: disallowed, value: v.unknown() })
}

export function isOptional(schema: Schema): boolean {
  return schema.type === 'optional' || schema.type === 'nullish'
}

// @__NO_SIDE_EFFECTS__
export function nonEmptyListOf<Item extends Schema>(item: Item) {
  return v.pipe(v.array(item), v.nonEmpty())
}

export const emptyList = v.array(v.never('empty-vector'))

/** A set, sent as a list. Its items compare by content. */
// @__NO_SIDE_EFFECTS__
export function setOf<Item extends Schema>(item: Item) {
  return define<ReadonlySet<Infer<Item>>, { item: Item }>('set', { item }, function (dataset, config) {
    const input = dataset.value
    if (!Array.isArray(input) && !(input instanceof Set)) return refuse(this, dataset, config)
    return finish(dataset, toSet([...input].map((value, i) => readPart(item, value, i, dataset, config))))
  })
}

type MapOf<Key extends string | number, Value> = string extends Key
  ? Readonly<Record<Key, Value>>
  : { readonly [K in Key]?: Value }

/** A small map, held as a plain object. */
// @__NO_SIDE_EFFECTS__
export function mapOf<Key extends Schema<string | number>, Value extends Schema>(key: Key, value: Value) {
  type Output = MapOf<Infer<Key>, Infer<Value>>
  return define<Output, Keyed<Key, Value>>('map', { key, value }, function (dataset, config) {
    if (!isObject(dataset.value)) return refuse(this, dataset, config)
    const entries = readEntries({ key, value }, Object.entries(dataset.value), dataset, config)
    return finish(dataset, Object.fromEntries(entries))
  })
}

/** A map whose content nobody looks into. */
export const anyMap = mapOf(keyword, v.unknown())

/** A map that may grow large, held as a `Dict`. */
// @__NO_SIDE_EFFECTS__
export function dictOf<Key extends Schema<string>, Value extends Schema>(key: Key, value: Value) {
  return define<Dict<Infer<Value>>, Keyed<Key, Value>>('dict', { key, value }, function (dataset, config) {
    const input = dataset.value
    if (!isObject(input) && !(input instanceof Dict)) return refuse(this, dataset, config)
    const entries = input instanceof Dict ? [...input.entries()] : Object.entries(input)
    return finish(dataset, Dict.from(readEntries({ key, value }, entries, dataset, config)))
  })
}

/** One of several forms; `choose` names it from the value alone, so a failure speaks of that form only. */
// @__NO_SIDE_EFFECTS__
export function oneOf<Forms extends Entries>(choose: (input: unknown) => unknown, forms: Forms) {
  const parts = { choose, forms }
  return define<Infer<Forms[keyof Forms]>, typeof parts>('one_of', parts, function (dataset, config) {
    const name = choose(dataset.value)
    // String() throws for an object from outside that brings its own `toString` field.
    const form = typeof name !== 'object' && Object.hasOwn(forms, String(name)) ? forms[String(name)] : undefined
    return form ? runSchema(form, dataset, config) : refuse(this, dataset, config)
  })
}

/** A moment, given as a time-based id or as a time. */
export const uuidOrInstant = oneOf((input) => (isUuid(input) ? 'uuid' : 'instant'), { uuid, instant })

const leaveOut =
  <Nothing>(nothing: Nothing) =>
  (dataset?: { value: unknown; issues?: v.BaseIssue<unknown>[] | undefined }) => {
    if (isPresent(dataset?.value)) log.warn('setting left out', describeIssues(dataset?.issues ?? []))
    return nothing
  }

/**
 * Something that an organisation sets. A value that does not fit is left out, like null: otherwise one slip would make
 * the whole record unreadable, and keep its people out.
 */
// @__NO_SIDE_EFFECTS__
export function setting<S extends Schema>(schema: S) {
  return v.fallback(v.optional(schema), leaveOut(undefined))
}

/** The same for a field that older apps expect in each saved record. It becomes null. */
// @__NO_SIDE_EFFECTS__
export function settingOrNull<S extends Schema>(schema: S) {
  return v.fallback(v.nullable(schema), leaveOut(null))
}

/** For choosing a form before anything is known of the value. */
export function findField(input: unknown, key: string): unknown {
  return isObject(input) ? input[key] : undefined
}

export function findTag(input: unknown): unknown {
  return Array.isArray(input) ? input[0] : undefined
}

/** One of several records, named by the value of one of their fields. */
// @__NO_SIDE_EFFECTS__
export function variantBy<Forms extends Entries>(key: string, forms: Forms) {
  return oneOf((input) => findField(input, key), forms)
}

type TaggedPair<Payloads extends Entries> = { [Tag in keyof Payloads]: [Tag, Infer<Payloads[Tag]>] }[keyof Payloads]

/** A pair `[tag, payload]` whose tag names the payload's schema. `tag` is `keyword` or `string`. */
// @__NO_SIDE_EFFECTS__
export function taggedPair<Payloads extends Entries>(tag: Schema<string>, payloads: Payloads) {
  const forms = Object.entries(payloads).map(([name, payload]) => [name, v.strictTuple([tag, payload])])
  return oneOf(findTag, Object.fromEntries(forms)) as Schema<TaggedPair<Payloads>>
}

export type Parsed<T> = { ok: true; value: T } | { ok: false; problems: string[] }

/** Never throws for bad data: it names every place that is wrong. */
export function parse<S extends Schema>(schema: S, input: unknown): Parsed<Infer<S>> {
  const result = v.safeParse(schema, input)
  if (result.success) return { ok: true, value: result.output }
  return { ok: false, problems: describeIssues(result.issues) }
}

function describeIssues(issues: readonly v.BaseIssue<unknown>[]): string[] {
  return issues.map((issue) => `${v.getDotPath(issue) ?? '(whole)'}: ${issue.message}`)
}
