// Fetches a conversation's messages page by page.
import { type EffectsOnly, type Inputs, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { type ApiFailure, isOutOfReach } from '../../model/api/failure'
import type { ConversationMessage } from '../../model/conversations/message'
import type { Uuid } from '../../model/schema'
import { getOpenCountType, isOpen } from '../../state/openConversation'
import { messageToEntry, type ShownMessage } from '../../state/org/messages'
import { findOrgState } from '../../state/org/orgState'
import { conversationCountTypes, sumCounts } from '../../state/unreadCounts'
import { fetchList, findList, type ListFetch, withReply } from '../../state/windowList/addresses'
import { isSuperseded } from '../../state/windowList/fetching'
import { withCopies } from './inFlight'
import { findLastRead, findMessages, findOwnParticipant, findShown, stampMessages } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    'conversations/show-messages-query': [orgId: Uuid, conversationId: Uuid, fetch: ListFetch]
    'rx-messages-in-conversation': [orgId: Uuid, conversationId: Uuid, fetchNumber: number, page: ConversationMessage[]]
    'messages/rx-no-page': [orgId: Uuid, conversationId: Uuid, fetchNumber: number, failure: ApiFailure]
    'messages/jump-to-latest': [orgId: Uuid, conversationId: Uuid]
  }
}

const limit = 25
const newestPage = { point: 'init', supersede: true, forgetsPlace: true } as const

/** Every opening asks for a page: the newest, or the one at which the conversation is to open. */
export function fetchOnOpening(state: State, orgId: Uuid, conversationId: Uuid): Outcome {
  const address = ['messages', orgId, conversationId] as const
  const wanted = findOrgState(state, orgId)?.showMessagesView.initialElement
  const participant = findOwnParticipant(state, { orgId, conversationId })
  const first = wanted ?? findLastRead(findMessages(state, orgId, conversationId), participant)
  const unread = sumCounts(state.userNotifications, { orgId, types: conversationCountTypes, objectId: conversationId })
  // The count is no proof that few are unread: it leaves out muted messages, and opening the conversation clears it.
  const isFarBack = !wanted && first && unread > limit
  return fetchList(state, address, {
    ...newestPage,
    ...(isFarBack ? { from: [first.sortKey, first.id] } : { backTo: first }),
  })
}

onEvent('messages/jump-to-latest', ({ state }, orgId, conversationId) => [
  fetchList(state, ['messages', orgId, conversationId], newestPage),
  { dispatch: ['scroll-container/do-scroll-to-home'] },
])

onEvent('conversations/show-messages-query', ({ state }, orgId, conversationId, { point, from, fetchNumber }) => {
  const cursor = from?.[1]
  const isWanted = point === 'init' && findOrgState(state, orgId)?.showMessagesView.initialElement?.id === cursor
  return {
    api: {
      operation: isWanted && cursor ? 'get-messages-around-id' : 'get-messages-in-conversation',
      params: { orgId, conversationId, limit, ...(point === 'start' ? { before: cursor } : { after: cursor }) },
      ok: ['rx-messages-in-conversation', orgId, conversationId, fetchNumber],
      fail: ['messages/rx-no-page', orgId, conversationId, fetchNumber],
    },
  }
})

function clearCountIfSeen({ state, isPageHidden }: Inputs, orgId: Uuid, conversationId: Uuid): EffectsOnly {
  return (
    !isPageHidden &&
    isOpen(state, conversationId) && {
      dispatch: ['clear-auth-user-notification-count', orgId, getOpenCountType(state, orgId), conversationId],
    }
  )
}

// When the service refuses the messages, or none of them can be read, another look would show no more. Their count would
// stay for ever.
onEvent('messages/rx-no-page', (inputs, orgId, conversationId, fetchNumber, failure) => [
  { dispatch: ['winlist/rx-failure', ['messages', orgId, conversationId], fetchNumber, failure] },
  (isOutOfReach(failure) || failure.kind === 'coercion') && clearCountIfSeen(inputs, orgId, conversationId),
])

/**
 * While no stream is open, nothing tells of a deletion, but the next page then lacks the message. Its row may have held an
 * edit that has failed, which needs another place.
 */
function findEditedAndGone(before: State, after: State, orgId: Uuid, conversationId: Uuid): ShownMessage[] {
  const { showing = [], atEnd } = findMessages(after, orgId, conversationId)?.windowList ?? {}
  const [first, last] = [showing[0], showing.at(-1)]
  return [...(findOrgState(before, orgId)?.unsentEdits.keys() ?? [])].flatMap((id) => {
    const edited = findShown(before, orgId, conversationId, id)
    if (!edited || !first || !last || findShown(after, orgId, conversationId, id)) return []
    const isCovered = first.sortKey < edited.message_time && (atEnd || edited.message_time < last.sortKey)
    return isCovered ? edited : []
  })
}

onEvent('rx-messages-in-conversation', (inputs, orgId, conversationId, fetchNumber, page) => {
  const { state, now } = inputs
  const address = ['messages', orgId, conversationId] as const
  const list = findList(state, address)
  if (!list || isSuperseded(list, fetchNumber)) return undefined
  // Pages come newest first. Reversed, messages of the same time keep the service's order.
  const entries = [...page].reverse().map(messageToEntry)
  const merged = withReply(withCopies(state, orgId, conversationId, page), address, { fetchNumber, entries })
  return [
    { state: stampMessages(merged, orgId, conversationId, now) },
    { dispatch: ['mg-webui.handlers.mentions/get-mentioned-entities-in-org', orgId, page] },
    {
      dispatchAll: findEditedAndGone(state, merged, orgId, conversationId).map((message) => [
        'messages/remove-message-in-winlist',
        orgId,
        conversationId,
        message,
      ]),
    },
    clearCountIfSeen(inputs, orgId, conversationId),
  ]
})
