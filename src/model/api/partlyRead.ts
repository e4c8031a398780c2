// A list that names all there is. What it lacks is gone, unless the client could not read every record.
import type { Uuid } from '../schema'

/** `dropped` counts the records that could not be read. It is absent when all could. */
export type PartlyRead<Item> = Item[] & { dropped?: number }

/** While some records cannot be read, nobody can tell which of the missing ones are gone. So all that are known stay. */
export function withKnown<Item>(list: PartlyRead<Item>, known: Iterable<Item>, getId: (item: Item) => unknown): Item[] {
  if (!list.dropped) return list
  const ids = new Set(list.map(getId))
  return [...list, ...[...known].filter((item) => !ids.has(getId(item)))]
}

export type Missing = [orgId: Uuid, kind: 'orgUsers' | 'groups' | 'conversations', ids: readonly Uuid[]]

/** Records that were asked for by their ids. `missing` names those that the service does not have. */
export type FoundById<Item> = Item[] & { missing?: Missing }
