// Equality by content, and updates that give the old object back when its content stays the same.
import { Dict } from './dict'

export function isObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

export function isPresent<T>(value: T): value is NonNullable<T> {
  return value !== null && value !== undefined
}

/** Compares plain objects, arrays, dates, sets and Dicts by content. A key that holds undefined counts as absent. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object') return false
  if (Array.isArray(a)) return Array.isArray(b) && a.length === b.length && a.every((item, i) => isEqual(item, b[i]))
  if (isObject(a)) return isObject(b) && haveEqualFields(a, b)
  if (a instanceof Date) return b instanceof Date && Object.is(a.getTime(), b.getTime())
  if (a instanceof Set) return b instanceof Set && a.size === b.size && [...a].every((item) => hasEqual(b, item))
  if (a instanceof Dict && b instanceof Dict) {
    return a.size === b.size && [...a.entries()].every(([key, value]) => isEqual(value, b.get(key)))
  }
  return false
}

function haveEqualFields(a: Record<string, unknown>, b: Record<string, unknown>): boolean {
  for (const key in a) if (!isEqual(a[key], b[key])) return false
  for (const key in b) if (b[key] !== undefined && !Object.hasOwn(a, key)) return false
  return true
}

export function hasEqual<T>(set: ReadonlySet<T>, item: T): boolean {
  return set.has(item) || (typeof item === 'object' && [...set].some((other) => isEqual(other, item)))
}

/** A set in which no two items are equal by content. */
export function toSet<T>(items: Iterable<T>): ReadonlySet<T> {
  const set = new Set<T>()
  for (const item of items) if (!hasEqual(set, item)) set.add(item)
  return set
}

export function keepIfEqual<T>(old: T | undefined, next: T): T {
  return isEqual(old, next) ? (old as T) : next
}

/** Like a spread, but returns the same object when every given field already has its value. */
export function withFields<T extends object>(object: T, fields: NoInfer<Partial<T>>): T {
  for (const key in fields) if (!Object.is(object[key], fields[key])) return { ...object, ...fields }
  return object
}

/** `withFields` one level down: sets fields of the object under a key. */
export function withBranch<T extends object, Key extends keyof T>(
  tree: T,
  key: Key,
  fields: NoInfer<Partial<T[Key]>>,
): T {
  return withFields(tree, { [key]: withFields(tree[key] as object, fields) } as Partial<T>)
}

/** For sorting: ascending, and texts by code unit, so that the order is the same in every locale. */
export function compare<T extends string | number>(a: T, b: T): number {
  return a < b ? -1 : Number(a > b)
}
