// Sending a message. It is shown at once, and stays with "retry" until the service has it.
import { type EffectsOnly, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { ConversationMessage } from '../../model/conversations/message'
import type { Uuid } from '../../model/schema'
import {
  borrowComposer,
  completeMessage,
  isSendEnabled,
  prepareMessage,
  releaseComposer,
  toDraft,
} from '../../state/org/composer'
import { withFailedMessage } from '../../state/org/failures'
import type { InflightMessage, UnsentMessage } from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { hasLostStreamSince } from '../../state/windowList/addresses'
import { findInflight, updateInflight, withoutInflight } from './inFlight'
import { canPost } from './posting'
import { findShown } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    /** Sends the draft. With a client id, sends that message again after a failure, or now that its pictures are up. */
    'messages/send-message': [orgId: Uuid, conversationId: Uuid, clientId?: Uuid]
    'rx-send-message-confirmation': [clientId: Uuid, streamNumber: number, message: ConversationMessage]
    'messages/rx-fail-send-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    /** As long as the message waits for its pictures, those behind it go first every now and then. */
    'messages/let-others-pass': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/edit-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/remove-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
  }
}

const awaitsPictures = ({ state, message }: InflightMessage) =>
  state === 'inflight' && Boolean(message.multiImageUpload)

/** Pictures can take minutes on a slow line, and what was written after them may be urgent. */
const patienceMs = 20_000

/**
 * Sends the message, and those behind it that have waited for its pictures. They wait, and then go one by one, so that
 * the conversation has all of them in the order in which they were written.
 */
function sendReady(state: State, orgId: Uuid, conversationId: Uuid, clientId: Uuid): EffectsOnly {
  const all = findOrgState(state, orgId)?.conversationInflightMessages.get(conversationId) ?? []
  const start = all.findIndex(({ message }) => message.client_id === clientId)
  const ready = all.filter(
    (one, i) => i >= start && one.state === 'inflight' && !all.slice(0, i + 1).some(awaitsPictures),
  )
  return ready.map(({ message }) => ({
    api: {
      operation: 'send-message',
      params: { orgId, conversationId, message },
      inTurn: `messages of ${conversationId}`,
      ok: ['rx-send-message-confirmation', message.client_id, state.windowList.streamNumber],
      fail: ['messages/rx-fail-send-message', orgId, conversationId, message.client_id],
    },
  }))
}

/** Puts the message behind the others that are on their way, and lets its pictures go ahead of it. */
function transmit(state: State, orgId: Uuid, conversationId: Uuid, unsent: UnsentMessage): Outcome {
  const message = completeMessage(unsent)
  const clientId = message.client_id
  const sending = updateOrgState(state, orgId, (org) =>
    updateInflight(withoutInflight(org, conversationId, [clientId]), conversationId, (all) => [
      ...all,
      { state: 'inflight', message },
    ]),
  )
  const which = [orgId, conversationId, clientId] as const
  return [
    { state: sending },
    message.multiImageUpload
      ? {
          dispatchAll: [
            ['multi-image-upload/upload-images', ['unsent-message', ...which]],
            ['messages/let-others-pass', ...which],
          ],
        }
      : sendReady(sending, ...which),
  ]
}

onEvent('messages/let-others-pass', ({ state }, orgId, conversationId, clientId) => {
  const all = findOrgState(state, orgId)?.conversationInflightMessages.get(conversationId) ?? []
  const slow = all.find((one) => one.message.client_id === clientId && awaitsPictures(one))
  if (!slow) return undefined
  const next = all[all.indexOf(slow) + 1]
  const passed = updateOrgState(state, orgId, (org) =>
    updateInflight(org, conversationId, () => [...all.filter((one) => one !== slow), slow]),
  )
  return [
    {
      state: passed,
      dispatchLater: { event: ['messages/let-others-pass', orgId, conversationId, clientId], delay: patienceMs },
    },
    next && sendReady(passed, orgId, conversationId, next.message.client_id),
  ]
})

/** The list shows the new message, in the place of whatever panel was open. */
function send(state: State, orgId: Uuid, conversationId: Uuid, message: UnsentMessage): Outcome {
  const shown = updateOrgState(state, orgId, (org) =>
    withBranch(org, 'showMessagesView', { showSpecializedContent: null, showTitlePanel: false }),
  )
  return transmit(shown, orgId, conversationId, message)
}

onEvent('messages/send-message', ({ state, newId }, orgId, conversationId, clientId) => {
  const org = findOrgState(state, orgId)
  if (clientId !== undefined) {
    const unsent = findInflight(org, conversationId, clientId)
    if (unsent?.state === 'fail') return send(state, orgId, conversationId, unsent.message)
    if (!unsent || !awaitsPictures(unsent)) return undefined
    const complete = { ...unsent, message: completeMessage(unsent.message) }
    const next = updateOrgState(state, orgId, (all) =>
      updateInflight(all, conversationId, (messages) => messages.map((one) => (one === unsent ? complete : one))),
    )
    return [{ state: next }, sendReady(next, orgId, conversationId, clientId)]
  }
  const draft = org?.conversationEditMessages.get(conversationId)
  if (!org || !isSendEnabled(draft) || draft.id || !canPost(state, orgId, conversationId)) return undefined
  const message = { ...prepareMessage(org, draft), client_id: draft.client_id || newId() }
  return send(
    updateOrgState(state, orgId, () => releaseComposer(org, conversationId)),
    orgId,
    conversationId,
    message,
  )
})

// The live stream may deliver the message before this reply does, and then an edit or a deletion of it. The reply must
// not bring the old text back, so it is ignored when the message is no longer in flight, or known by its own id.
onEvent('rx-send-message-confirmation', ({ state }, clientId, streamNumber, message) => {
  const { org_id: orgId, conversation_id: conversationId } = message
  const sent = findInflight(findOrgState(state, orgId), conversationId, clientId)
  if (!sent) return undefined
  const settled = updateOrgState(state, orgId, (org) => withoutInflight(org, conversationId, [clientId]))
  if (hasLostStreamSince(state, streamNumber)) return { state: settled }
  if (message.deleted) {
    return { state: settled, dispatch: ['messages/remove-message-in-winlist', orgId, conversationId, message] }
  }
  const isKnown = sent.heardOfSince?.includes(message.id) || findShown(state, orgId, conversationId, message.id)
  return [
    { state: settled },
    !isKnown && { dispatch: ['add-messages-to-conversation-winlist', orgId, conversationId, [message]] },
  ]
})

onEvent('messages/rx-fail-send-message', ({ state, now }, orgId, conversationId, clientId) => {
  const sent = findInflight(findOrgState(state, orgId), conversationId, clientId)
  if (!sent) return undefined
  if (sent.isInList)
    return { state: updateOrgState(state, orgId, (org) => withoutInflight(org, conversationId, [clientId])) }
  const failed = updateOrgState(state, orgId, (org) => withFailedMessage(org, conversationId, sent.message, now))
  return [{ state: failed }, awaitsPictures(sent) && sendReady(failed, orgId, conversationId, clientId)]
})

// The service ignores a second message with the same client id. The failed send may have arrived, so the corrected
// text needs a new id.
onEvent('messages/edit-inflight-message', ({ state, newId }, orgId, conversationId, clientId) => ({
  state: updateOrgState(state, orgId, (org) => {
    const failed = findInflight(org, conversationId, clientId)
    if (failed?.state !== 'fail') return org
    const draft = { ...toDraft(org, failed.message), client_id: newId() }
    return borrowComposer(withoutInflight(org, conversationId, [clientId]), conversationId, draft)
  }),
  focusMessageForm: true,
}))

onEvent('messages/remove-inflight-message', ({ state }, orgId, conversationId, clientId) => ({
  state: updateOrgState(state, orgId, (org) => withoutInflight(org, conversationId, [clientId])),
}))
