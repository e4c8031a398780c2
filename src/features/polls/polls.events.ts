// Opening a poll, and voting in it.
import { Dict } from '../../core/dict'
import { onEvent, onOpening } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import type { PollConversationVote } from '../../model/conversations/poll'
import type { Uuid } from '../../model/schema'
import { askNow, findRecord, withCached } from '../../state/cache'
import { isConversationView, isOpen, showsPoll, withSelectionKept } from '../../state/openConversation'
import { findOrgState, updateOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { isInStack, pushView } from '../../state/viewStack'
import { isPastDeadline } from './pollFigures'

declare module '../../core/events' {
  interface Events {
    'poll/push-results-view': [orgId: Uuid, conversationId: Uuid]
    'poll/count-participants': [orgId: Uuid]
    'poll/fetch': [orgId: Uuid, conversationId: Uuid]
    'poll/rx-fail-fetch': [orgId: Uuid, failure: ApiFailure]
    'conversations/show-poll-results': [showResults: boolean]
    'conversations/poll-conversation-record-vote': [orgId: Uuid, conversationId: Uuid, optionId: Uuid]
    'conversations/rx-poll-conversation-vote': [vote: PollConversationVote]
  }
}

onOpening('poll/push-results-view', ({ state }, orgId, conversationId) => {
  if (orgId !== state.selectedOrgId || showsPoll(state, conversationId)) return undefined
  // A notice opens a poll over another conversation.
  const selected = updateOrgState(withSelectionKept(state, orgId), orgId, (org) =>
    withBranch(org, 'conversationsView', { selectedConversationId: conversationId }),
  )
  // Back from the discussion stops at the marker. So results that were opened from the discussion get none.
  const marker = isOpen(state, conversationId) ? undefined : 'conversation-list'
  const opened = pushView(selected, { view: 'poll/results-view', marker })
  return [
    {
      // The author's profile leads on to other conversations, and the poll must be selected again on the way back.
      state: withSelectionKept(opened, orgId),
      dispatchAll: [
        ['poll/count-participants', orgId],
        ['poll/fetch', orgId, conversationId],
        ['notices/drop-for', conversationId],
      ],
    },
    // Only one conversation at a time tells who is typing, and the chat under this page must still do so on the way back.
    !state.viewStack.some(({ view }) => isConversationView(view)) && {
      dispatch: ['conversations/subscribe-to-activity', orgId, conversationId],
    },
  ]
})

// Also after a restart: the counts are not saved, so a poll's page that comes back has to ask again.
onEvent('poll/count-participants', ({ state }, orgId) => {
  const conversationId = findOrgState(state, orgId)?.conversationsView.selectedConversationId
  if (!conversationId || !isInStack(state, 'poll/results-view')) return undefined
  return {
    api: {
      operation: 'find-conversation-participant-count',
      params: { orgId, conversationId },
      ok: ['rx-participant-count/ok', orgId, conversationId],
      fail: 'ignore',
    },
  }
})

function withFailed(state: State, orgId: Uuid, hasPollFailed: boolean): State {
  return updateOrgState(state, orgId, (org) => withBranch(org, 'showMessagesView', { hasPollFailed }))
}

onEvent('poll/fetch', ({ state, now }, orgId, conversationId) => ({
  state: withFailed(state, orgId, false),
  api: {
    operation: 'get-conversations-in-org',
    params: { orgId, conversationIds: [conversationId] },
    latestOnly: conversationId,
    ok: ['conversations/rx-fetched', orgId, askNow(state, now)],
    fail: ['poll/rx-fail-fetch', orgId],
  },
}))

onEvent('poll/rx-fail-fetch', ({ state }, orgId, failure) => ({
  state: withFailed(state, orgId, true),
  dispatch: ['report-api-failure', failure],
}))

onEvent('conversations/show-poll-results', ({ state }, showResults) => ({
  state: updateSelectedOrgState(state, (org) => withBranch(org, 'showMessagesView', { poll: { showResults } })),
}))

onEvent('conversations/poll-conversation-record-vote', ({ state, now }, orgId, conversationId, optionId) => {
  const poll = findRecord(findOrgState(state, orgId)?.pollConversations, conversationId)
  if (!poll) return undefined
  if (poll.completed || isPastDeadline(poll, now)) {
    return { dispatch: ['warn', { level: 'info', message: 'Voting for this poll closed.' }] }
  }
  return {
    api: {
      operation: 'upsert-poll-conversation-vote',
      params: { orgId, conversationId, optionId },
      inTurn: conversationId,
      ok: ['conversations/rx-poll-conversation-vote'],
      recheck: ['records/doubt', orgId, 'conversations', [conversationId]],
    },
  }
})

onEvent('conversations/rx-poll-conversation-vote', ({ state, now }, vote) => {
  const { org_id: orgId, conversation_id: id } = vote
  const stored = updateOrgState(state, orgId, ({ pollConversationVotes: all }) => ({
    pollConversationVotes: all.set(
      id,
      withCached(all.get(id) ?? Dict.empty(), [vote], ({ user_id }) => user_id, now),
    ),
  }))
  return [{ state: stored }, { dispatch: ['conversations/refetch', orgId, id] }]
})
