// An immutable dictionary for thousands of records: 32 × 32 small buckets, so that a change copies about 80 slots.

type Bucket<V> = Map<string, V>
type Row<V> = (Bucket<V> | undefined)[]

function getSlot(key: string): number {
  let hash = 0x811c9dc5
  for (let i = 0; i < key.length; i++) hash = Math.imul(hash ^ key.charCodeAt(i), 0x01000193)
  return (hash ^ (hash >>> 15)) & 1023
}

/** Keeps no order of insertion: sort in a subscription. */
export class Dict<V> {
  readonly #table: readonly (Row<V> | undefined)[]
  readonly size: number

  private constructor(table: readonly (Row<V> | undefined)[], size: number) {
    this.#table = table
    this.size = size
  }

  static empty<V>(): Dict<V> {
    return new Dict<V>([], 0)
  }

  static from<V>(entries: Iterable<readonly [key: string, value: V]>): Dict<V> {
    return Dict.empty<V>().with(entries)
  }

  get(key: string): V | undefined {
    const slot = getSlot(key)
    return this.#table[slot >> 5]?.[slot & 31]?.get(key)
  }

  has(key: string): boolean {
    return this.get(key) !== undefined
  }

  /** An undefined value removes the key. */
  set(key: string, value: V | undefined): Dict<V> {
    return this.with([[key, value]])
  }

  /** Sets many entries, copying each touched bucket once. Gives this very Dict back when nothing changed. */
  with(entries: Iterable<readonly [key: string, value: V | undefined]>): Dict<V> {
    const table = this.#table.slice()
    const copies = new Set<object>()
    let size = this.size
    for (const [key, value] of entries) {
      const slot = getSlot(key)
      let row = table[slot >> 5]
      let bucket = row?.[slot & 31]
      if (bucket?.get(key) === value) continue
      if (!row || !copies.has(row)) {
        row = row?.slice() ?? []
        table[slot >> 5] = row
        copies.add(row)
      }
      if (!bucket || !copies.has(bucket)) {
        bucket = new Map(bucket)
        row[slot & 31] = bucket
        copies.add(bucket)
      }
      size -= bucket.size
      if (value === undefined) bucket.delete(key)
      else bucket.set(key, value)
      size += bucket.size
    }
    return copies.size === 0 ? this : new Dict(table, size)
  }

  *entries(): Generator<[key: string, value: V]> {
    for (const row of this.#table) for (const bucket of row ?? []) if (bucket) yield* bucket
  }

  *keys(): Generator<string> {
    for (const [key] of this.entries()) yield key
  }

  *values(): Generator<V> {
    for (const [, value] of this.entries()) yield value
  }
}
