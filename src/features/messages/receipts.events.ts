// Asks who has read a message. The service knows for each participant the newest message that they have seen.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { Reader } from '../../model/conversations/participant'
import { OrgUserSchema } from '../../model/people/orgUser'
import { parse, type Uuid } from '../../model/schema'
import { findSelectedOrgState, updateOrgState } from '../../state/org/orgState'
import type { ShowMessagesView } from '../../state/org/showMessagesView'
import { pushView } from '../../state/viewStack'
import { findTarget, type MessageTarget } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    'messages/show-unread-ticks': [target: MessageTarget]
    'conversations/participant-org-users': [orgId: Uuid, conversationId: Uuid]
    'rx-participant-org-users': [orgId: Uuid, participants: Reader[]]
    'rx-fail-participant-org-users': [orgId: Uuid]
    /** Keeps the records of those people who are drawn. All of them would be thousands, each with groups to fetch. */
    'messages/keep-readers': [userIds: readonly Uuid[]]
  }
}

function withReceipts(state: State, orgId: Uuid, fields: Partial<ShowMessagesView['unreadTicks']>): State {
  return updateOrgState(state, orgId, ({ showMessagesView: screen }) => ({
    showMessagesView: withBranch(screen, 'unreadTicks', fields),
  }))
}

onEvent('messages/show-unread-ticks', ({ state }, target) => {
  const messageTime = findTarget(state, target)?.message_time
  if (!messageTime) return undefined
  return {
    state: pushView(withReceipts(state, target.orgId, { messageTime }), {
      view: 'conversations/show-unread-ticks-view',
    }),
    dispatch: ['conversations/participant-org-users', target.orgId, target.conversationId],
  }
})

// Only the newest call is answered, so a slow reply for another conversation cannot end up on this page.
onEvent('conversations/participant-org-users', ({ state }, orgId, conversationId) => ({
  state: withReceipts(state, orgId, { participants: null, hasFailed: false }),
  api: {
    operation: 'conversation-participant-org-users',
    params: { orgId, conversationId },
    ok: ['rx-participant-org-users', orgId],
    fail: ['rx-fail-participant-org-users', orgId],
    latestOnly: true,
  },
}))

onEvent('rx-participant-org-users', ({ state }, orgId, participants) => ({
  state: withReceipts(state, orgId, { participants }),
}))

onEvent('messages/keep-readers', ({ state }, userIds) => {
  const participants = findSelectedOrgState(state)?.showMessagesView.unreadTicks.participants ?? []
  const drawn = new Set(userIds)
  const people = participants.flatMap(({ 'conversation-participant': participant, 'org-user': person }) => {
    if (!drawn.has(participant.participant_id)) return []
    const parsed = parse(OrgUserSchema, person)
    return parsed.ok ? parsed.value : []
  })
  return state.selectedOrgId !== null && { dispatch: ['rx-org-users-in-org', state.selectedOrgId, people] }
})

onEvent('rx-fail-participant-org-users', ({ state }, orgId) => ({
  state: withReceipts(state, orgId, { hasFailed: true }),
  dispatch: ['warn', { level: 'warning', message: 'Something went wrong, try again later' }],
}))
