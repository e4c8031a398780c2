// Cuts a page out of a list: by time, by the ids of its entries, or by name.
import { compare } from '../src/core/values'
import { refuse } from './http'

interface PageRequest {
  limit: number
  after: Date | undefined
  before: Date | undefined
}

/** Newest first, and directly next to the cursor, which is left out. Without a cursor, the newest page. */
export function getPage<T>(items: T[], getTime: (item: T) => Date, { limit, after, before }: PageRequest): T[] {
  const between = items
    .filter((item) => (!after || getTime(item) > after) && (!before || getTime(item) < before))
    .sort((a, b) => getTime(b).getTime() - getTime(a).getTime())
  return after ? between.slice(-limit) : between.slice(0, limit)
}

const idPageSize = 10

/** For a list whose cursors are the ids of its entries. */
export function getPageByIds<T>(
  items: T[],
  getKey: (item: T) => [id: string, time: Date],
  request: { limit?: number | null | undefined; after?: string | null | undefined; before?: string | null | undefined },
): T[] {
  const times = new Map(items.map(getKey))
  const [after, before] = [request.after, request.before].map((id) =>
    id ? (times.get(id) ?? refuse(404, 'No such entry')) : undefined,
  )
  return getPage(items, (item) => getKey(item)[1], { limit: request.limit ?? idPageSize, after, before })
}

export type NameKey = [sortName: string, id: string]

interface NamePageRequest {
  limit?: number | undefined
  'after-name'?: string | null | undefined
  'after-id'?: string | null | undefined
  'before-name'?: string | null | undefined
  'before-id'?: string | null | undefined
}

const namePageSize = 25

/** In the order of the names, and directly next to the cursor, which is left out. The id tells namesakes apart. */
export function getPageByNames<T>(items: T[], getKey: (item: T) => NameKey, request: NamePageRequest): T[] {
  const byKey = (a: NameKey, b: NameKey) => compare(a[0], b[0]) || compare(a[1], b[1])
  const { limit = namePageSize, 'after-name': after, 'before-name': before } = request
  const between = items
    .filter((item) => typeof after !== 'string' || byKey(getKey(item), [after, request['after-id'] ?? '']) > 0)
    .filter((item) => typeof before !== 'string' || byKey(getKey(item), [before, request['before-id'] ?? '']) < 0)
    .sort((a, b) => byKey(getKey(a), getKey(b)))
  return typeof before === 'string' ? between.slice(-limit) : between.slice(0, limit)
}
