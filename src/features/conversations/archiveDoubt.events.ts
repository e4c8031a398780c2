// A frame may say that a conversation is archived, or is not, against what the client knows. Either the user changed
// that on another device, or the frame is older than the user's change here. Only the service can tell which.
import { onEvent } from '../../core/events'
import type { ConversationWithRelated } from '../../model/conversations/conversation'
import type { ConversationParticipant } from '../../model/conversations/participant'
import type { Uuid } from '../../model/schema'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    /** `known` is the user's participant record as it was before the frame. */
    'conversations/doubt-archived': [orgId: Uuid, known: ConversationParticipant]
    'conversations/rx-doubted': [orgId: Uuid, known: ConversationParticipant, bundles: ConversationWithRelated[]]
  }
}

// The known record is put back until the service has answered, so that further late frames are doubted too.
onEvent('conversations/doubt-archived', ({ state }, orgId, known) => ({
  state: updateOrgState(state, orgId, ({ conversationParticipants: all }) => ({
    conversationParticipants: all.set(known.conversation_id, known),
  })),
  dispatchAll: [
    ['winlist/mark-outdated', ['conversations', orgId, false]],
    ['winlist/mark-outdated', ['conversations', orgId, true]],
  ],
  api: {
    operation: 'get-conversations-in-org',
    params: { orgId, conversationIds: [known.conversation_id] },
    ok: ['conversations/rx-doubted', orgId, known],
    fail: 'ignore',
  },
}))

// A record that changed while the request was on its way may be newer than the reply's.
onEvent(
  'conversations/rx-doubted',
  ({ state }, orgId, known, bundles) =>
    findOrgState(state, orgId)?.conversationParticipants.get(known.conversation_id) === known && {
      dispatch: ['rx-conversations-in-org', orgId, bundles],
    },
)
