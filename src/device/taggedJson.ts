// The encoding of what is kept in local storage: JSON in which every collection, keyword, uuid and instant is a list
// that begins with a tag. The keys of maps are keywords.
import { isUuid } from '../core/ids'
import { isObject } from '../core/values'

export function encodeKeyword(name: string): unknown {
  return ['k', name]
}

/** `isId` says under which keys a text stands for a uuid. */
export function encodeTagged(value: unknown, isId: (keys: string[]) => boolean, keys: string[] = []): unknown {
  const encodeItem = (item: unknown) => encodeTagged(item, isId, keys)
  if (Array.isArray(value)) return ['v', ...value.map(encodeItem)]
  if (value instanceof Set) return ['s', ...[...value].map(encodeItem)]
  if (value instanceof Date)
    return Number.isNaN(value.getTime()) ? null : ['inst', value.toISOString().replace('Z', '-00:00')]
  if (isUuid(value) && isId(keys)) return ['uuid', value]
  if (!isObject(value)) return value
  const entries = Object.entries(value).filter(([, item]) => item !== undefined)
  return ['m', ...entries.flatMap(([key, item]) => [encodeKeyword(key), encodeTagged(item, isId, [...keys, key])])]
}

/** Throws for a tag that it does not know. */
export function decodeTagged(encoded: unknown): unknown {
  if (!Array.isArray(encoded)) return encoded
  const [tag, ...rest] = encoded
  const items = rest.map(decodeTagged)
  if (['k', 'y', 'uuid'].includes(tag)) return items[0]
  if (tag === 'v' || tag === 'l') return items
  if (tag === 's') return new Set(items)
  if (tag === 'inst') return new Date(String(items[0]))
  if (tag === 'z') return items[1]
  if (tag === 'm') return Object.fromEntries(items.flatMap((key, i) => (i % 2 === 0 ? [[key, items[i + 1]]] : [])))
  throw new Error(`Unknown tag ${tag}`)
}
