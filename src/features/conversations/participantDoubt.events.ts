// A frame may say that a conversation is archived or muted, or is not, against what the client knows. Either the user
// changed that on another device, or the frame is older than the user's change here. Only the service can tell which.
// The same doubt follows a change whose reply never came.
import { type AppEvent, onEvent } from '../../core/events'
import type { ConversationWithRelated } from '../../model/conversations/conversation'
import type { ConversationParticipant } from '../../model/conversations/participant'
import type { Uuid } from '../../model/schema'
import { withRecords } from '../../state/cache'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    /** `known` is the user's participant record as it was before the frame. */
    'conversations/doubt-participant': [orgId: Uuid, known: ConversationParticipant]
    'conversations/fetch-doubted': [orgId: Uuid, conversationId: Uuid, failures?: number]
    'conversations/rx-doubted': [orgId: Uuid, known: ConversationParticipant, bundles: ConversationWithRelated[]]
  }
}

const fetchBothListsAgain = (orgId: Uuid) =>
  [false, true].map((archived): AppEvent => ['winlist/mark-outdated', ['conversations', orgId, archived]])

// The known record is put back until the service has answered, so that further late frames are doubted too.
onEvent('conversations/doubt-participant', ({ state }, orgId, known) => ({
  state: updateOrgState(state, orgId, ({ conversationParticipants: all }) => ({
    conversationParticipants: all.set(known.conversation_id, known),
  })),
  dispatchAll: [...fetchBothListsAgain(orgId), ['conversations/fetch-doubted', orgId, known.conversation_id]],
}))

// The count of failures begins at one, so that none shows a notice: the user did not ask for this.
onEvent('conversations/fetch-doubted', ({ state }, orgId, conversationId, failures = 1) => {
  const known = findOrgState(state, orgId)?.conversationParticipants.get(conversationId)
  return (
    known && {
      api: {
        operation: 'get-conversations-in-org',
        params: { orgId, conversationIds: [conversationId] },
        ok: ['conversations/rx-doubted', orgId, known],
        fail: ['retry-after-failure', ['conversations/fetch-doubted', orgId, conversationId], failures],
      },
    }
  )
})

onEvent('conversations/rx-doubted', ({ state }, orgId, known, bundles) => {
  // A record that changed while the request was on its way may be newer or older than the reply's, so it is asked again.
  if (findOrgState(state, orgId)?.conversationParticipants.get(known.conversation_id) !== known)
    return { dispatch: ['conversations/fetch-doubted', orgId, known.conversation_id] }
  const answered = bundles.flatMap(({ conversation_participant: participant }) => participant ?? [])
  return {
    // Only this record was in doubt. The reply's title may be older than one that has come live since.
    state: updateOrgState(state, orgId, ({ conversationParticipants: all }) => ({
      conversationParticipants: withRecords(all, answered, (participant) => participant.conversation_id),
    })),
    // Until now, a late frame that agreed with the known record was believed. It may have put the row in the wrong list.
    dispatchAll: fetchBothListsAgain(orgId),
  }
})
