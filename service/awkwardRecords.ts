// How the stand-in's awkward manner words records, ids and times. See manner.ts.
import { toJson } from '../src/core/json'
import { isObject } from '../src/core/values'
import { fromJson } from './http'

export type Fields = Record<string, unknown>

interface Kind {
  /** The names of fields that may be missing. They are left out when they say nothing. */
  optional?: string
  /** The names of fields that may be null. They are null when they say nothing. */
  nullable?: string
  change?(record: Fields): Fields
}

/** Each kind of record stands under the name of a field that no other kind has. */
const kinds: Record<string, Kind> = {
  // Orgs
  default_country_code: {
    optional: 'config org_app_url_prefixes',
    change: (org) => ({ ...org, feature: [...(org.feature as string[]), 'f/not-known-yet'] }),
  },
  // People. Whoever has not chosen another name goes by the one that the org has for them. A redaction takes both away.
  auth_role: {
    optional: 'location_id function_id org_email',
    nullable: 'redacted dnd_flag onboarded role profile_text',
    change: (person) => ({
      ...person,
      name: person.redacted || person.name === person.managed_name ? null : person.name,
      managed_name: person.redacted ? null : person.managed_name,
    }),
  },
  // The short copies of people
  last_name_normalized: { optional: 'external_id', nullable: 'dnd_flag' },
  // Groups
  abstract_org_level: { nullable: 'disabled redacted', change: ({ search_key, ...group }) => group },
  // Conversations
  deleted_by_user_id: {
    optional: 'media_ref timeline_ids',
    nullable: 'disable_replies',
    change: ({ client_id, ...conversation }) => ({
      ...conversation,
      created_at_timeuuid: null,
      name: conversation.type === 'shiftswap' ? null : conversation.name,
    }),
  },
  // Conversations with their related records
  conversation_participant: { optional: 'poll_conversation_votes shift_swap_conversation_offers' },
  // Participants
  last_seen_message_id: { optional: 'archived mute last_seen_message_id last_seen_message_time' },
  // Polls
  option_ids: {
    change: (poll) => ({ ...poll, option_pic_urls: dropEmpty(poll.option_pic_urls), results: dropEmpty(poll.results) }),
  },
  // Shift swaps, which are active unless they say otherwise
  authority_role: { change: (swap) => ({ ...swap, state: swap.state === 'active' ? null : swap.state }) },
  // Messages. A picture that stands among their media may be named a second time.
  message_pic_url: {
    optional: 'edited reply_to',
    change: ({ at_mentions, ...message }) => ({
      ...message,
      type: 'not-known-yet',
      message_pic_url: String(message.media_ref).match(/^{:type "image", :path "([^"]+)"}/)?.[1] ?? null,
    }),
  },
  // Reactions to a message
  reactions: { change: (summary) => ({ ...summary, reactions: addZeros(summary.reactions) }) },
  // The posts and chats of a feed, and the summary that they hold
  feed_tag: {
    optional: 'seen? view-count',
    change: (post) => ({ ...post, conversation_reactions: addZeros(post.conversation_reactions) }),
  },
  'message-count': { optional: 'tagged-timelines', change: ({ conversation, ...summary }) => summary },
  // GIFs
  slug: { change: (gif) => ({ ...gif, images: ['not-known-yet'], import_datetime: '0000-00-00 00:00:00' }) },
  // Unread counts
  notification_count: { change: (count) => ({ ...count, notification_count: count.notification_count || -1 }) },
  // What the live stream says of a conversation, and of a message in it
  'author-org-user': { change: (payload) => ({ 'user-activity-notifications-updated': [], ...payload }) },
  'conversation-message': {
    change: ({ 'feed-post': _, 'feed-tags': __, ...payload }) => {
      const { client_id, ...message } = payload['conversation-message'] as Fields
      return { ...payload, 'conversation-message': message }
    },
  },
}

function addZeros(reactions: unknown): Fields {
  return { clap: 0, 'not-known-yet': 0, ...(reactions as Fields) }
}

function dropEmpty(fields: unknown): Fields {
  return Object.fromEntries(Object.entries(fields as Fields).filter(([, value]) => value))
}

function saysNothing(value: unknown): boolean {
  return !value || (typeof value === 'object' && Object.keys(value).length === 0)
}

function rewordAs(fields: Fields, { optional = '', nullable = '', change = (same) => same }: Kind): Fields {
  const isEmptyOneOf = (names: string, key: string) => names.split(' ').includes(key) && saysNothing(fields[key])
  const kept = Object.entries(fields).filter(([key]) => !isEmptyOneOf(optional, key))
  return change(Object.fromEntries(kept.map(([key, value]) => [key, isEmptyOneOf(nullable, key) ? null : value])))
}

function rewordRecord(fields: Fields): Fields {
  const own = Object.entries(kinds).filter(([mark]) => mark in fields)
  const reworded = own.reduce((result, [, kind]) => rewordAs(result, kind), fields)
  return own.length > 0 ? { ...reworded, not_known_yet: { list: ['a text', null] } } : fields
}

const id = '[\\da-f]{8}(?:-[\\da-f]{4}){3}-[\\da-f]{12}'
export const anyId = new RegExp(id, 'gi')
/** But no id within an address, whose spelling counts. */
const idOrMention = new RegExp(`(^|@)${id}(?![\\w/.-])`, 'g')

const zone = { name: '+05:30', offsetMs: 5.5 * 3_600_000 }

function rewordText(text: string): string {
  if (!/^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(text)) return text.replace(idOrMention, (found) => found.toUpperCase())
  return new Date(Date.parse(text) + zone.offsetMs).toISOString().replace('Z', zone.name)
}

/** Changes every text, the names of fields included, and then every record, from the inside out. */
export function rewrite(
  value: unknown,
  ofText: (text: string) => string,
  ofRecord = (fields: Fields) => fields,
): unknown {
  if (typeof value === 'string') return ofText(value)
  if (Array.isArray(value)) return value.map((item) => rewrite(item, ofText, ofRecord))
  if (!isObject(value)) return value
  const entries = Object.entries(value).map(([key, item]) => [
    ofText(key),
    // A token looks like an id, but its spelling counts too.
    key === 'token' ? item : rewrite(item, ofText, ofRecord),
  ])
  return ofRecord(Object.fromEntries(entries))
}

export function reword(value: unknown): unknown {
  return rewrite(fromJson(toJson(value)), rewordText, rewordRecord)
}
