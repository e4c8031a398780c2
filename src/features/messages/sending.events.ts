// Sending a message. It is shown at once, and stays with "retry" until the service has it.
import { type EffectsOnly, type Inputs, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import { type ApiFailure, getRetryDelayMs, isOutage, isRefusal } from '../../model/api/failure'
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
import { withFailedMessage, withoutFailures } from '../../state/org/failures'
import type { InflightMessage, UnsentMessage } from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { hasLostStreamSince } from '../../state/windowList/addresses'
import { changeInflight, findInflight, updateInflight, withoutInflight } from './inFlight'
import { canPost } from './posting'
import { findShown } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    /** Sends the draft. With a client id, sends that message again after a failure, or now that its pictures are up. */
    'messages/send-message': [orgId: Uuid, conversationId: Uuid, clientId?: Uuid]
    'rx-send-message-confirmation': [clientId: Uuid, streamNumber: number, message: ConversationMessage]
    'messages/rx-fail-send-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid, failure: ApiFailure]
    'messages/send-again': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    /** As long as the message waits for its pictures, those behind it go first every now and then. */
    'messages/let-others-pass': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/edit-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/remove-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
  }
}

const awaitsPictures = ({ state, message }: InflightMessage) =>
  state === 'inflight' && Boolean(message.multiImageUpload)

const getInflight = (state: State, orgId: Uuid, conversationId: Uuid) =>
  findOrgState(state, orgId)?.conversationInflightMessages.get(conversationId) ?? []

/** After a short break in the network, a message goes again by itself. By then, its author hears if it has failed. */
const patienceMs = 10_000

type Attempt = NonNullable<InflightMessage['attempt']>

function transmit(
  { state, now }: Pick<Inputs, 'state' | 'now'>,
  orgId: Uuid,
  conversationId: Uuid,
  message: UnsentMessage,
  attempt: Attempt,
): Outcome {
  const which = [orgId, conversationId, message.client_id] as const
  const timeout = patienceMs - (Number(now) - Number(attempt.since))
  return {
    state: updateOrgState(state, orgId, (org) =>
      changeInflight(org, conversationId, message.client_id, (one) => ({ ...one, attempt })),
    ),
    api: {
      operation: 'send-message',
      params: { orgId, conversationId, message, timeout },
      ok: ['rx-send-message-confirmation', message.client_id, state.windowList.streamNumber],
      fail: ['messages/rx-fail-send-message', ...which],
    },
  }
}

/**
 * Messages go one by one, so that everybody reads them in the order in which they were written. While the service has
 * not taken the one that is being sent, or while the next one waits for its pictures, those behind it wait too.
 */
function sendNext(state: State, now: Date, orgId: Uuid, conversationId: Uuid): Outcome {
  const all = getInflight(state, orgId, conversationId)
  const next = all.find((one) => one.state === 'inflight')
  if (!next || awaitsPictures(next) || all.some(({ attempt }) => attempt)) return { state }
  return transmit({ state, now }, orgId, conversationId, next.message, { since: now, failures: 0 })
}

/** Pictures can take minutes on a slow line, and what was written after them may be urgent. */
const picturesWaitMs = 20_000

const letOthersPassLater = (...which: [orgId: Uuid, conversationId: Uuid, clientId: Uuid]): EffectsOnly => ({
  dispatchLater: { event: ['messages/let-others-pass', ...which], delay: picturesWaitMs },
})

/** Puts messages on their way, each from its place among the others, and lets their pictures go ahead of them. */
function start(state: State, now: Date, orgId: Uuid, conversationId: Uuid, clientIds: Uuid[]): Outcome {
  const started = updateOrgState(state, orgId, (org) => {
    const begun = clientIds.reduce(
      (all, id) =>
        changeInflight(all, conversationId, id, ({ message }) => ({
          state: 'inflight',
          message: completeMessage(message),
        })),
      org,
    )
    // The list shows them, in the place of whatever panel was open.
    return {
      ...withBranch(begun, 'showMessagesView', { showSpecializedContent: null, showTitlePanel: false }),
      ...withoutFailures(org, ({ notification_timeuuid: id }) => clientIds.includes(id)),
    }
  })
  const slow = getInflight(started, orgId, conversationId).filter(
    (one) => clientIds.includes(one.message.client_id) && awaitsPictures(one),
  )
  return [
    sendNext(started, now, orgId, conversationId),
    ...slow.flatMap(({ message }): EffectsOnly[] => [
      { dispatch: ['multi-image-upload/upload-images', ['unsent-message', orgId, conversationId, message.client_id]] },
      letOthersPassLater(orgId, conversationId, message.client_id),
    ]),
  ]
}

onEvent('messages/let-others-pass', ({ state, now }, orgId, conversationId, clientId) => {
  const slow = findInflight(findOrgState(state, orgId), conversationId, clientId)
  if (!slow || !awaitsPictures(slow)) return undefined
  const passed = updateOrgState(state, orgId, (org) =>
    updateInflight(org, conversationId, (all) => [...all.filter((one) => one !== slow), slow]),
  )
  return [sendNext(passed, now, orgId, conversationId), letOthersPassLater(orgId, conversationId, clientId)]
})

const sameOutageMs = 3_600_000

/** What the same outage has stopped before this message goes first, or everybody would read them in another order. */
function withEarlier(all: readonly InflightMessage[], failed: InflightMessage): InflightMessage[] {
  const isOfSameOutage = ({ cutOffAt }: InflightMessage) =>
    cutOffAt && failed.cutOffAt && Number(failed.cutOffAt) - Number(cutOffAt) < sameOutageMs
  return [...all.slice(0, all.indexOf(failed)).filter(isOfSameOutage), failed]
}

onEvent('messages/send-message', ({ state, now, newId }, orgId, conversationId, clientId) => {
  const org = findOrgState(state, orgId)
  if (clientId !== undefined) {
    const unsent = findInflight(org, conversationId, clientId)
    if (unsent?.state === 'fail') {
      const meant = withEarlier(getInflight(state, orgId, conversationId), unsent)
      const ids = meant.map(({ message }) => message.client_id)
      return start(state, now, orgId, conversationId, ids)
    }
    if (!unsent || !awaitsPictures(unsent)) return undefined
    const complete = updateOrgState(state, orgId, (all) =>
      changeInflight(all, conversationId, clientId, (one) => ({ ...one, message: completeMessage(one.message) })),
    )
    return sendNext(complete, now, orgId, conversationId)
  }
  const draft = org?.conversationEditMessages.get(conversationId)
  if (!org || !isSendEnabled(draft) || draft.id || !canPost(state, orgId, conversationId)) return undefined
  const message = { ...prepareMessage(org, draft), client_id: draft.client_id || newId() }
  const added = updateOrgState(state, orgId, () =>
    updateInflight(releaseComposer(org, conversationId), conversationId, (all) => [
      ...all.filter((one) => one.message.client_id !== message.client_id),
      { state: 'inflight', message },
    ]),
  )
  return start(added, now, orgId, conversationId, [message.client_id])
})

// The live stream may deliver the message before this reply does, and then an edit or a deletion of it. The reply must
// not bring the old text back, so it is ignored when the message is no longer in flight, or known by its own id.
onEvent('rx-send-message-confirmation', ({ state, now }, clientId, streamNumber, message) => {
  const { org_id: orgId, conversation_id: conversationId } = message
  const sent = findInflight(findOrgState(state, orgId), conversationId, clientId)
  const settled = updateOrgState(state, orgId, (org) => withoutInflight(org, conversationId, [clientId]))
  const next = sendNext(settled, now, orgId, conversationId)
  if (!sent || hasLostStreamSince(state, streamNumber)) return next
  if (message.deleted)
    return [next, { dispatch: ['messages/remove-message-in-winlist', orgId, conversationId, message] }]
  const isKnown = sent.heardOfSince?.includes(message.id) || findShown(state, orgId, conversationId, message.id)
  return [next, !isKnown && { dispatch: ['add-messages-to-conversation-winlist', orgId, conversationId, [message]] }]
})

/** A later attempt would leave too little time for an answer. */
const lastAttemptMs = 7000
/** The service may stumble over this very message, and those behind it are not to wait long. */
const lastAttemptAfterFaultMs = 2000

/** How long to wait before the next attempt, if there is to be one. */
function findPauseMs(inputs: Inputs, { since, failures }: Attempt, failure: ApiFailure): number | undefined {
  if (isRefusal(failure)) return undefined
  const pause = getRetryDelayMs(failures + 1, failure, inputs)
  const latest = isOutage(failure) ? lastAttemptMs : lastAttemptAfterFaultMs
  return Number(inputs.now) - Number(since) + pause <= latest ? pause : undefined
}

onEvent('messages/rx-fail-send-message', (inputs, orgId, conversationId, clientId, failure) => {
  const { state, now } = inputs
  const sent = findInflight(findOrgState(state, orgId), conversationId, clientId)
  if (!sent || sent.isInList) {
    const settled = updateOrgState(state, orgId, (org) => withoutInflight(org, conversationId, [clientId]))
    return sendNext(settled, now, orgId, conversationId)
  }
  const { attempt } = sent
  const pause = attempt && findPauseMs(inputs, attempt, failure)
  if (attempt && pause !== undefined) {
    const again = { since: attempt.since, failures: attempt.failures + 1 }
    return {
      state: updateOrgState(state, orgId, (org) =>
        changeInflight(org, conversationId, clientId, (one) => ({ ...one, attempt: again })),
      ),
      dispatchLater: { event: ['messages/send-again', orgId, conversationId, clientId], delay: pause },
    }
  }
  // Those behind it would only wait for the same failure, or overtake it if the network came back just then.
  const isMeant = (one: InflightMessage) =>
    one === sent || (attempt && isOutage(failure) && one.state === 'inflight' && !awaitsPictures(one))
  const failed = updateOrgState(state, orgId, (org) =>
    getInflight(state, orgId, conversationId)
      .filter(isMeant)
      .reduce((all, { message }) => withFailedMessage(all, conversationId, message, now, isOutage(failure)), org),
  )
  return sendNext(failed, now, orgId, conversationId)
})

// The live stream may have brought the message in the meantime.
onEvent('messages/send-again', ({ state, now }, orgId, conversationId, clientId) => {
  const { message, attempt } = findInflight(findOrgState(state, orgId), conversationId, clientId) ?? {}
  return message && attempt
    ? transmit({ state, now }, orgId, conversationId, message, attempt)
    : sendNext(state, now, orgId, conversationId)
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
