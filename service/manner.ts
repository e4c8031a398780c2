// The manner in which the stand-in says things. The plain one leaves them as the operations and the live stream have them.
// The awkward one tells of the same people, chats and news in the least convenient form that a service may choose: short
// pages, missing fields, nulls, ids in capitals, times of another zone, and fields and kinds that no client knows yet.
//
// Whatever a client may rely on holds in both, so a fault that shows in the awkward manner alone is the client's.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { toJson } from '../src/core/json'
import { isObject } from '../src/core/values'
import type { Response } from '../src/model/api/envelope'
import type { UpdateGroupConversationRequestBody } from '../src/model/api/groupConversations'
import type { Conversation } from '../src/model/conversations/conversation'
import type { ConversationMessage } from '../src/model/conversations/message'
import { GroupCreationSchema } from '../src/model/groups/group'
import { anyMap, type Infer, type Schema, type Uuid, uuid } from '../src/model/schema'
import { anyId, type Fields, reword, rewrite } from './awkwardRecords'
import { type Data, getSeat } from './data'
import { type Answer, Download, jsonAnswer } from './http'
import type { Call, Route } from './routing'
import { toMessage } from './views'

export interface Manner {
  prepare(data: Data): void
  /** What a client has sent, in the words of the operations. */
  hear<T>(sent: T): T
  answer(route: Route, call: Call): Answer
  /** The text of a frame. */
  say(frame: unknown): string
}

export const plain: Manner = {
  prepare: () => {},
  hear: (sent) => sent,
  answer(route, call) {
    const reply = route.handle(call)
    return reply instanceof Download ? reply.answer : jsonAnswer(reply)
  },
  say: toJson,
}

const pageSize = 5

/** The operations that answer with a page of a list. */
const paged = [
  'GET messages',
  'GET org-users/:me/feed/:tag',
  'GET timelines/:timeline/posts',
  'GET org-users/:me/activity-notifications',
  'GET org-users/:me/file-uploads',
  'GET groups/:groupId/members',
]

/** Nobody has promised an order for their lists. */
const unordered = [
  ...paged,
  'GET users/:me/org-users',
  'POST org-users',
  'POST groups',
  'POST conversations',
  'POST conversations/participants',
  'GET addressees',
  'GET participant-org-users',
]

/** Posts come in the order of their comments, unless a client asks for another. */
function withShortPages(call: Call): Call {
  function query<S extends Schema>(schema: S): Infer<S> {
    const asked = call.query(schema) as { limit?: number }
    return { sort: 'last-message-time', ...asked, limit: Math.min(asked.limit ?? pageSize, pageSize) } as Infer<S>
  }
  return { ...call, query }
}

/** The picked offers are named by the people who have made them. */
function withOffersByUser(call: Call): Call {
  const offers =
    call.data.threads.get(call.params.conversationId ?? '')?.pollOrSwap.shift_swap_conversation_offers ?? []
  const findId = (userId: Uuid) => offers.find((offer) => offer.user_id === userId)?.id ?? randomUUID()
  return { ...call, body: <S extends Schema>() => call.body(v.array(uuid)).map(findId) as Infer<S> }
}

/** An update changes only what it names. So a poll keeps the deadline that is left out. */
function withStoredDeadline(call: Call): Call {
  const stored = call.data.threads.get(call.params.conversationId ?? '')?.pollOrSwap.poll_conversation
  const deadline = stored?.poll_time ?? undefined
  function body<S extends Schema>(schema: S): Infer<S> {
    const sent = call.body(schema) as UpdateGroupConversationRequestBody
    const poll = sent.content?.poll
    return { ...sent, ...(poll && { content: { poll: { deadline, ...poll } } }) } as Infer<S>
  }
  return { ...call, body }
}

/** A new group needs every field, if only as null. */
function withWholeGroup(call: Call): Call {
  call.body(GroupCreationSchema)
  return call
}

/** How it takes single requests. */
const requests: Record<string, (call: Call) => Call> = {
  ...Object.fromEntries(paged.map((name) => [name, withShortPages])),
  'POST groups/upsert': withWholeGroup,
  'POST shiftswap/accept': withOffersByUser,
  PUT: withStoredDeadline,
}

function reverseLists(reply: unknown): unknown {
  const reverse = (value: unknown) => (Array.isArray(value) ? value.toReversed() : value)
  if (!isObject(reply)) return reverse(reply)
  return Object.fromEntries(Object.entries(reply).map(([key, value]) => [key, reverse(value)]))
}

/** After every third message comes one that its author has deleted. Its text is still there. */
function withDeletedMessage(message: ConversationMessage, place: number): ConversationMessage[] {
  if (place % 3) return [message]
  const message_time = new Date(message.message_time.getTime() + 1)
  return [message, { ...message, id: randomUUID(), client_id: randomUUID(), message_time, deleted: true }]
}

/** The stretch of the chat that the page covers: with the deleted messages, and with the one that it continues from. */
function widenPage(page: ConversationMessage[], { data, login, params, query }: Call): ConversationMessage[] {
  const thread = data.threads.get(params.conversationId ?? '')
  if (!thread || !login) return page
  const { 'after-message-id': after, 'before-message-id': before } = query(anyMap)
  const newest = after || before ? undefined : thread.messages.at(-1)?.id
  const ids = [...page.map((message) => message.id), after, before, newest]
  const places = thread.messages.flatMap((message, place) => (ids.includes(message.id) ? [place] : []))
  const seat = getSeat(thread, login.account.id)
  return thread.messages.slice(places[0], (places.at(-1) ?? -1) + 1).map((message) => toMessage(seat, message))
}

function describeFile(path: string) {
  return { 'uploaded-file-url': path, ...(/\.(jpg|png)$/.test(path) && { 'thumbnail-url': `${path}?small` }) }
}

const withoutClientId = (message: ConversationMessage) => ({ ...message, client_id: null })
const withOneEntry = (reply: Fields) => ({
  'notification/values': (reply['notification/values'] as unknown[]).slice(0, 1),
})

/** Begins the name under which the service registers a device. */
const deviceMark = 'registered:'

/** What single operations answer instead. */
const replies: Record<string, (reply: never, call: Call) => unknown> = {
  'GET version-extended': ({ version }: Fields) => ({ version: `${version}-SNAPSHOT`, 'force-upgrade': null }),
  'GET verify-email': ({ found, message }: Fields) => (found ? { found: 'yes' } : { message }),
  'POST recover-login/support': () => undefined,
  'POST users/:me/devices': (token: string) => `${deviceMark}${token}`,

  // The record of a second org lacks a field that it must have, so no client can read it.
  'GET users/:me/orgs': (orgs: Fields[]) => orgs.map(({ nick, ...org }, i) => (i === 1 ? org : { nick, ...org })),
  'POST groups/update': ({ profile_pic_url, ...group }: Fields) => group,

  // A phone names the view beside the file, and gets the address alone.
  'POST org-users/:me/files': (path: string, call) => (call.body(anyMap).context ? path : describeFile(path)),
  'POST admin-console/upload': describeFile,

  'GET messages': widenPage,
  'POST messages': withoutClientId,
  'POST :messageId': withoutClientId,
  'DELETE :messageId': withoutClientId,

  'POST org-users/:me/activity-notifications/read': withOneEntry,
  'POST org-users/:me/activity-notifications/unread': withOneEntry,
  'POST org-users/:me/activity-notifications/mute': () => ({}),
  'POST org-users/:me/activity-notifications/unmute': () => ({}),
}

/** The operations that name what they have made before, and do not tell of it again. */
const creations: Record<string, string> = {
  'POST conversations/create': 'conversation_id',
  'POST newsfeed/posts/create': 'timeline_post_id',
}

function pointTo({ id, params, value }: Response, key: string): Answer {
  const made = value.conversation as Conversation
  return jsonAnswer(reword({ id, params, status: 303, value: { org_id: made.org_id, [key]: made.id } }), 303)
}

export const awkward: Manner = {
  prepare(data) {
    for (const thread of data.threads.values()) thread.messages = thread.messages.flatMap(withDeletedMessage)
  },
  hear<T>(sent: T) {
    const plainly = (text: string) => text.replace(anyId, (id) => id.toLowerCase()).replace(deviceMark, '')
    return rewrite(sent, plainly) as T
  },
  answer(route, call) {
    const threadCount = call.data.threads.size
    const reply = route.handle(requests[route.name]?.(call) ?? call)
    if (reply instanceof Download) return reply.answer
    const key = creations[route.name]
    if (key && call.data.threads.size === threadCount) return pointTo(reply as Response, key)
    const list = unordered.includes(route.name) ? reverseLists(reply) : reply
    const changed = (replies[route.name] ?? ((same) => same))(list as never, call)
    // Nothing is promised of such a reply, not even that there is one.
    return changed === undefined ? { status: 204, type: 'text/plain', content: '' } : jsonAnswer(reword(changed))
  },
  say: (frame) => toJson(reword(frame)),
}
