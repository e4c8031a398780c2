// The short form in which the sample conversations are written.
import type { ReactionTag } from '../../src/model/conversations/reaction'
import type { Person } from './ids'
import type { Picture } from './pictures'

/** "25m" is 25 minutes before the start, "3d 09:12" that time of day three days earlier. */
export type When = `${number}m` | `${number}d ${number}:${number}`

export function getTime(when: When, start: Date): Date {
  const [count = 0, hours, minutes = 0] = when.match(/\d+/g)?.map(Number) ?? []
  if (hours === undefined) return new Date(start.getTime() - count * 60_000)
  return new Date(start.getFullYear(), start.getMonth(), start.getDate() - count, hours, minutes)
}

export type Line = [when: When, author: Person, text: string, extras?: Extras]

interface Extras {
  edited?: true
  reactions?: Partial<Record<Person, ReactionTag>>
  /** By language code. */
  translations?: Record<string, string>
  /** Quotes the message that many lines above. */
  repliesTo?: number
  picture?: Picture
}
