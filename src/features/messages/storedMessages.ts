// Where a conversation's messages lie in the state.
import type { State } from '../../core/store'
import type { ConversationParticipant } from '../../model/conversations/participant'
import type { Uuid } from '../../model/schema'
import {
  type ConversationMessages,
  findMessage,
  newConversationMessages,
  type ShownMessage,
} from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { stampLastUpdated } from '../../state/pruning'
import { defineList } from '../../state/windowList/addresses'

declare module '../../state/windowList/addresses' {
  interface Lists {
    messages: { args: [orgId: Uuid, conversationId: Uuid]; item: ShownMessage }
  }
}

/** The props of every view of one conversation. */
export interface Place {
  orgId: Uuid
  conversationId: Uuid
}

/** Goes with a request whose reply holds the user's participant record. `known` is that record at the time of asking. */
export interface Asked extends Place {
  known: ConversationParticipant | undefined
}

/** A message as the place in its list at which the list opens. It need not be loaded. */
export type PlaceInTime = { id: Uuid; sortKey: Date }

/** Names a message in an event. The handler looks the message up, because it may have changed since a menu opened. */
export interface MessageTarget extends Place {
  messageId: Uuid
}

export function findMessages(state: State, orgId: Uuid, conversationId: Uuid): ConversationMessages | undefined {
  return findOrgState(state, orgId)?.conversationMessages.get(conversationId)
}

export function findShown(state: State, orgId: Uuid, conversationId: Uuid, messageId: Uuid): ShownMessage | undefined {
  return findMessage(findMessages(state, orgId, conversationId), messageId)
}

export function findTarget(
  state: State,
  { orgId, conversationId, messageId }: MessageTarget,
): ShownMessage | undefined {
  return findShown(state, orgId, conversationId, messageId)
}

export function findOwnParticipant(state: State, { orgId, conversationId }: Place) {
  return findOrgState(state, orgId)?.conversationParticipants.get(conversationId)
}

/** The newest message that the user has read. It is also kept locally, because reporting it may have failed. */
export function findLastRead(
  messages: ConversationMessages | undefined,
  participant: ConversationParticipant | undefined,
): PlaceInTime | undefined {
  const here = [messages?.lastReadMessageTime, messages?.lastReadMessageId] as const
  const reported = [participant?.last_seen_message_time, participant?.last_seen_message_id] as const
  const [time, id] = Number(here[0] ?? 0) > Number(reported[0] ?? 0) ? here : reported
  return time && id ? { id, sortKey: time } : undefined
}

/** Creates the conversation's entry when there is none. */
export function updateMessages(
  state: State,
  orgId: Uuid,
  conversationId: Uuid,
  change: (messages: ConversationMessages) => ConversationMessages,
): State {
  return updateOrgState(state, orgId, ({ conversationMessages: all }) => ({
    conversationMessages: all.set(
      conversationId,
      change(all.get(conversationId) ?? newConversationMessages(conversationId)),
    ),
  }))
}

/** Keeps a conversation whose messages changed from expiring in a saved state. */
export function stampMessages(state: State, orgId: Uuid, conversationId: Uuid, now: Date): State {
  return findMessages(state, orgId, conversationId)
    ? updateMessages(state, orgId, conversationId, (messages) => stampLastUpdated(messages, now))
    : state
}

defineList('messages', {
  home: 'end',
  isDeleted: ({ deleted }) => deleted === true,
  read: (state, [, orgId, conversationId]) => findMessages(state, orgId, conversationId)?.windowList,
  write: (state, [, orgId, conversationId], windowList) =>
    updateMessages(state, orgId, conversationId, (messages) => ({ ...messages, windowList })),
  ask: ([, orgId, conversationId], fetch) => ['conversations/show-messages-query', orgId, conversationId, fetch],
})
