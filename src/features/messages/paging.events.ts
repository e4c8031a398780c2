// Fetches a conversation's messages page by page, and what was missed while the live stream was away.
import { type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withFields } from '../../core/values'
import type { ConversationMessage } from '../../model/conversations/message'
import type { Uuid } from '../../model/schema'
import { findOpenConversation, isOpen } from '../../state/openConversation'
import { messageToEntry, type ShownMessage } from '../../state/org/messages'
import { updateOrgState } from '../../state/org/orgState'
import { fetchList, findList, type ListFetch, updateList, withReply } from '../../state/windowList/addresses'
import { endFetch, isSuperseded, type Reply } from '../../state/windowList/fetching'
import { findStreamBounds } from '../../state/windowList/windowList'
import { withoutDelivered } from './inFlight'
import { stampMessages } from './storedMessages'

type Page = ConversationMessage[]

declare module '../../core/events' {
  interface Events {
    'conversations/show-messages-query': [orgId: Uuid, conversationId: Uuid, fetch: ListFetch]
    'rx-messages-in-conversation': [orgId: Uuid, conversationId: Uuid, fetchNumber: number, page: Page]
    'rx-messages-in-conversation*': [
      orgId: Uuid,
      conversationId: Uuid,
      fetchNumber: number,
      pages: { after: Page; before: Page },
    ]
    /** The live stream is back. */
    'messages/catch-up': []
    'messages/jump-to-latest': [orgId: Uuid, conversationId: Uuid]
  }
}

const limit = 25

onEvent('conversations/show-messages-query', ({ state }, orgId, conversationId, { point, from, fetchNumber }) => {
  const address = ['messages', orgId, conversationId] as const
  const list = findList(state, address)
  const gap = list && point === 'end' ? findStreamBounds(list) : undefined
  if (gap) {
    return {
      api: {
        operation: 'get-messages-between-ids',
        params: { orgId, conversationId, limit, after: gap.fetched.item.id, before: gap.live.item.id },
        ok: ['rx-messages-in-conversation*', orgId, conversationId, fetchNumber],
        fail: ['winlist/rx-failure', address, fetchNumber],
      },
    }
  }
  // An entry may go by its sender's id, which the service does not know as a cursor.
  const cursor = list?.showing.find(({ id }) => id === from?.[1])?.item.id ?? from?.[1] ?? undefined
  return {
    api: {
      operation: 'get-messages-in-conversation',
      params: { orgId, conversationId, limit, ...(point === 'start' ? { before: cursor } : { after: cursor }) },
      ok: ['rx-messages-in-conversation', orgId, conversationId, fetchNumber],
      fail: ['winlist/rx-failure', address, fetchNumber],
    },
  }
})

function takeIn(state: State, now: Date, orgId: Uuid, conversationId: Uuid, reply: Reply<ShownMessage>): Outcome {
  const address = ['messages', orgId, conversationId] as const
  const list = findList(state, address)
  if (!list || isSuperseded(list, reply.fetchNumber)) return undefined
  const messages = reply.entries.map(({ item }) => item)
  const merged = stampMessages(withReply(state, address, reply), orgId, conversationId, now)
  const quotes = messages.flatMap(({ reply_to }) => reply_to ?? [])
  return [
    { state: updateOrgState(merged, orgId, (org) => withoutDelivered(org, conversationId, messages)) },
    { dispatch: ['mg-webui.handlers.mentions/get-mentioned-entities-in-org', orgId, [...messages, ...quotes]] },
    isOpen(state, conversationId) && {
      dispatch: ['clear-auth-user-notification-count', orgId, 'conversation', conversationId],
    },
  ]
}

/** Pages come newest first. */
const toEntries = (page: Page) => page.toReversed().map(messageToEntry)

onEvent('rx-messages-in-conversation', ({ state, now }, orgId, conversationId, fetchNumber, page) =>
  takeIn(state, now, orgId, conversationId, { fetchNumber, entries: toEntries(page), isAll: page.length < limit }),
)

onEvent('rx-messages-in-conversation*', ({ state, now }, orgId, conversationId, fetchNumber, { after, before }) => {
  const [newestAfter, oldestBefore] = [after[0], before.at(-1)]
  if (newestAfter && oldestBefore && newestAfter.message_time > oldestBefore.message_time) {
    return takeIn(state, now, orgId, conversationId, {
      fetchNumber,
      entries: [...toEntries(before), ...toEntries(after)],
    })
  }
  // The pages do not meet: better a short list than one with a hole. What arrived since stays, for no page holds it.
  const list = findList(state, ['messages', orgId, conversationId])
  const newestFetched = before[0]?.message_time ?? new Date(0)
  const arrived =
    list?.showing.filter(({ source, item }) => source === 'stream' && item.message_time >= newestFetched) ?? []
  return takeIn(state, now, orgId, conversationId, {
    fetchNumber,
    entries: [...arrived, ...toEntries(before)],
    overridePoint: 'replace',
  })
})

/** No list can be trusted to be whole any more. Those that are not on screen are fetched when they are next opened. */
function markAllOutdated(state: State): State {
  const addresses = Object.entries(state.orgStates).flatMap(([orgId, org]) =>
    [...(org?.conversationMessages.keys() ?? [])].map((id) => ['messages', orgId, id] as const),
  )
  return addresses.reduce(
    (next, address) => updateList(next, address, (list) => withFields(endFetch(list), { initialised: false })),
    state,
  )
}

onEvent('messages/catch-up', ({ state }) => {
  const outdated = markAllOutdated(state)
  const open = findOpenConversation(state)
  return open
    ? fetchList(outdated, ['messages', open.orgId, open.conversationId], { point: 'init' })
    : { state: outdated }
})

onEvent('messages/jump-to-latest', ({ state }, orgId, conversationId) => [
  fetchList(state, ['messages', orgId, conversationId], { point: 'init', supersede: true }),
  { dispatch: ['winlist/set-scroll-on-next-update'] },
])
