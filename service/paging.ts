// Pages of a list that is ordered by time.
import * as v from 'valibot'
import { string } from '../src/model/schema'

export const limitText = v.optional(v.pipe(string, v.regex(/^[1-9]\d*$/), v.transform(Number)))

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
