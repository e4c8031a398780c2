// Compares a record in the client with the service's own, in whichever manner the service tells of it.
import { toJson } from '../../../src/core/json'
import { isObject } from '../../../src/core/values'

const incomparable = new Set([
  // A frame names only one of the feeds that hold a post.
  'feed_tag',
  // The client takes its own clock for it.
  'participant_read_at',
  // The client knows only of its own look at a post.
  'seen?',
  'view-count',
  // Only the service uses it.
  'has_badge',
  // No frame tells of it.
  'last_seen',
  // An awkward service leaves these out, or has its own words for them.
  'client_id',
  'at_mentions',
  'type',
  'message_pic_url',
  'conversation',
  'not_known_yet',
])

const isoTime = /^\d{4}-\d\d-\d\dT/

/** What says nothing may be missing: false, nought, null and whatever is empty. */
function simplify(value: unknown): unknown {
  if (typeof value === 'string' && isoTime.test(value)) return new Date(value).toISOString()
  if (Array.isArray(value)) {
    // Lists of plain texts are sets, such as the days of a schedule.
    const items = value.every((item) => typeof item === 'string') ? value.toSorted() : value
    return items.length > 0 ? items.map(simplify) : undefined
  }
  if (!isObject(value)) return value || undefined
  // Whoever has not chosen another name goes by the one that the org has for them.
  const fields = 'managed_name' in value ? { ...value, name: value.name ?? value.managed_name } : value
  const said = Object.entries(fields).flatMap(([key, item]) => {
    const kept = incomparable.has(key) ? undefined : simplify(item)
    return kept === undefined ? [] : [[key, kept] as const]
  })
  return said.length > 0 ? Object.fromEntries(said) : undefined
}

export const toComparable = (record: unknown) => simplify(JSON.parse(toJson(record)))
