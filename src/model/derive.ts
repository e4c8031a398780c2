// Derives one record's schema from another's. Spreading `entries` would do the same, but a bundler cannot drop that.
import * as v from 'valibot'
import { type Entries, isOptional, type RecordSchema, record, type Schema } from './schema'

type Merged<Base, More> = Omit<Base, keyof More> & More

/** A list of field names. Functions are generic over the whole list: a nested call would widen an item's type to all names. */
type KeysOf<E> = readonly (keyof E)[]

/** Adds fields, or replaces them whole: an optional field that is given again without `v.optional` becomes required. */
// @__NO_SIDE_EFFECTS__
export function extend<E extends Entries, More extends Entries>(base: RecordSchema<E>, more: More) {
  return record<Merged<E, More>>({ ...base.entries, ...more }, base.rest)
}

// @__NO_SIDE_EFFECTS__
export function merge<E extends Entries, More extends Entries>(base: RecordSchema<E>, more: RecordSchema<More>) {
  return extend(base, more.entries)
}

// @__NO_SIDE_EFFECTS__
export function pick<E extends Entries, const Keys extends KeysOf<E>>(base: RecordSchema<E>, keys: Keys) {
  return record(Object.fromEntries(keys.map((key) => [key, base.entries[key]])) as Pick<E, Keys[number]>, base.rest)
}

// @__NO_SIDE_EFFECTS__
export function omit<E extends Entries, const Keys extends KeysOf<E>>(base: RecordSchema<E>, keys: Keys) {
  const kept = Object.entries(base.entries).filter(([key]) => !keys.includes(key))
  return record(Object.fromEntries(kept) as Omit<E, Keys[number]>, base.rest)
}

function mapEntries(entries: Entries, change: (schema: Schema, key: string) => Schema): Entries {
  return Object.fromEntries(Object.entries(entries).map(([key, schema]) => [key, change(schema, key)]))
}

/** The given fields, or all of them, may be missing. */
// @__NO_SIDE_EFFECTS__
export function partial<E extends Entries, const Keys extends KeysOf<E> = KeysOf<E>>(
  base: RecordSchema<E>,
  keys?: Keys,
) {
  type Changed = { [K in keyof E]: K extends Keys[number] ? v.OptionalSchema<E[K], undefined> : E[K] }
  const entries = mapEntries(base.entries, (schema, key) =>
    isOptional(schema) || (keys && !keys.includes(key)) ? schema : v.optional(schema),
  )
  return record(entries as Changed, base.rest)
}

/** Every field may be missing or null. */
// @__NO_SIDE_EFFECTS__
export function nullishFields<E extends Entries>(base: RecordSchema<E>) {
  const entries = mapEntries(base.entries, (schema) => v.nullish(schema))
  return record(entries as { [K in keyof E]: v.NullishSchema<E[K], undefined> }, base.rest)
}

// @__NO_SIDE_EFFECTS__
export function getFieldNames<E extends Entries>(schema: RecordSchema<E>): (keyof E & string)[] {
  return Object.keys(schema.entries)
}

/** Those fields of a value that the schema names, for instance to send them. */
export function selectFields<E extends Entries, Value extends { [K in keyof E]?: unknown }>(
  schema: RecordSchema<E>,
  value: Value,
): Pick<Value, keyof E & keyof Value> {
  const present = getFieldNames(schema).filter((key) => value[key] !== undefined)
  return Object.fromEntries(present.map((key) => [key, value[key]])) as Pick<Value, keyof E & keyof Value>
}
