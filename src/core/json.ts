// Our values as JSON text.
import { compare, isObject } from './values'

/** Sets become lists, and dates ISO 8601 texts. */
export function toJson(value: unknown): string {
  return JSON.stringify(value, (_, item) => (item instanceof Set ? [...item] : item))
}

/** A dictionary key made of several parts. Equal contents give the same key, whatever the order of their fields. */
export function toKey(value: unknown): string {
  return JSON.stringify(value, (_, item) => {
    if (item instanceof Set) return [...item].sort((a, b) => compare(toKey(a), toKey(b)))
    return isObject(item) ? Object.fromEntries(Object.entries(item).sort(([a], [b]) => compare(a, b))) : item
  })
}
