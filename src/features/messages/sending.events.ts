// Sending a message, and what can be done about one that has failed. It is shown at once, and stays until the service
// has it.
import { type EffectsOnly, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'
import {
  borrowComposer,
  completeMessage,
  isSendEnabled,
  prepareMessage,
  releaseComposer,
  toDraft,
} from '../../state/org/composer'
import { withoutFailures } from '../../state/org/failures'
import type { InflightMessage } from '../../state/org/messages'
import { findOrgState, type OrgState, updateOrgState } from '../../state/org/orgState'
import { sendNext } from './delivering.events'
import { awaitsPictures, findInflight, getInflight, getRetried, updateInflight, withoutInflight } from './inFlight'
import { canPost } from './posting'

declare module '../../core/events' {
  interface Events {
    /** Sends the draft. With a client id, sends that message again after a failure, or now that its pictures are up. */
    'messages/send-message': [orgId: Uuid, conversationId: Uuid, clientId?: Uuid]
    /** As long as the message waits for its pictures, those behind it go first every now and then. */
    'messages/let-others-pass': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/edit-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
    'messages/remove-inflight-message': [orgId: Uuid, conversationId: Uuid, clientId: Uuid]
  }
}

/** Pictures can take minutes on a slow line, and what was written after them may be urgent. */
const picturesWaitMs = 20_000

const letOthersPassLater = (...which: [orgId: Uuid, conversationId: Uuid, clientId: Uuid]): EffectsOnly => ({
  dispatchLater: { event: ['messages/let-others-pass', ...which], delay: picturesWaitMs },
})

/** Puts messages on their way, each from its place among the others, and lets their pictures go ahead of them. */
function start(state: State, now: Date, orgId: Uuid, conversationId: Uuid, clientIds: Uuid[]): Outcome {
  const isMeant = ({ message }: InflightMessage) => clientIds.includes(message.client_id)
  const begin = ({ message }: InflightMessage) => ({ state: 'inflight' as const, message: completeMessage(message) })
  const started = updateOrgState(state, orgId, (org) => ({
    ...updateInflight(org, conversationId, (all) => all.map((one) => (isMeant(one) ? begin(one) : one))),
    ...withoutFailures(org, ({ notification_timeuuid: id }) => clientIds.includes(id)),
  }))
  const slow = getInflight(started, orgId, conversationId).filter((one) => isMeant(one) && awaitsPictures(one))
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

/** In the place of whatever panel was open. */
function withListShown(org: OrgState): OrgState {
  return withBranch(org, 'showMessagesView', { showSpecializedContent: null, showTitlePanel: false })
}

onEvent('messages/send-message', ({ state, now, newId }, orgId, conversationId, clientId) => {
  const org = findOrgState(state, orgId)
  if (clientId !== undefined) {
    const unsent = findInflight(org, conversationId, clientId)
    if (unsent && awaitsPictures(unsent)) return start(state, now, orgId, conversationId, [clientId])
    if (unsent?.state !== 'fail') return undefined
    const again = getRetried(getInflight(state, orgId, conversationId), clientId)
    return start(updateOrgState(state, orgId, withListShown), now, orgId, conversationId, again)
  }
  const draft = org?.conversationEditMessages.get(conversationId)
  if (!org || !isSendEnabled(draft) || draft.id || !canPost(state, orgId, conversationId)) return undefined
  const message = { ...prepareMessage(org, draft), client_id: draft.client_id || newId() }
  const added = updateOrgState(state, orgId, () =>
    updateInflight(withListShown(releaseComposer(org, conversationId)), conversationId, (all) => [
      ...all.filter((one) => one.message.client_id !== message.client_id),
      { state: 'inflight', message },
    ]),
  )
  return start(added, now, orgId, conversationId, [message.client_id])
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
