// Searches for the people or hashtags that fit the mention being typed. Only the newest search counts.
import { type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch, withFields } from '../../core/values'
import { type ApiFailure, isOutOfReach } from '../../model/api/failure'
import { type ConversationParticipant, getParticipantOrgUser } from '../../model/conversations/participant'
import type { Timeline } from '../../model/feeds/timeline'
import type { OrgUser } from '../../model/people/orgUser'
import type { Uuid } from '../../model/schema'
import { initialMentionSuggestions, type MentionSearch, type Suggestion } from '../../state/mentionSuggestions'
import { updateOrgState } from '../../state/org/orgState'
import { type KnownOrgUser, withOrgUsers } from '../../state/org/people'

declare module '../../core/events' {
  interface Events {
    'mention-suggestions/search-for-suggestions': [search: MentionSearch]
    'mention-suggestions/show-more': []
    'mention-suggestions/clear-suggestions': []
    'mention-suggestions/rx-participants': [requestId: Uuid, participants: ConversationParticipant[]]
    'mention-suggestions/rx-org-users': [requestId: Uuid, people: OrgUser[]]
    'mention-suggestions/rx-timelines': [requestId: Uuid, reply: { timelines: Timeline[] }]
    'mention-suggestions/rx-fail-suggestions': [requestId: Uuid, failure: ApiFailure]
  }
}

/** A single letter may fit thousands. More letters find the others, or asking for more, where namesakes are many. */
const pageSize = 50

function ask({ scope, prefix, searchString: q }: MentionSearch, limit: number, requestId: Uuid): EffectsOnly {
  const { orgId } = scope
  const fail: ['mention-suggestions/rx-fail-suggestions', Uuid] = ['mention-suggestions/rx-fail-suggestions', requestId]
  if (prefix === '#') {
    const params = { orgId, q: `#${q}` }
    return {
      api: {
        operation: 'find-org-timelines-by-tag',
        params,
        ok: ['mention-suggestions/rx-timelines', requestId],
        fail,
      },
    }
  }
  if (scope.entity === 'org') {
    return {
      api: {
        operation: 'find-org-users-in-org',
        params: { orgId, q, limit },
        ok: ['mention-suggestions/rx-org-users', requestId],
        fail,
      },
    }
  }
  const params = { orgId, conversationId: scope.conversationId, q, limit }
  return {
    api: {
      operation: 'get-conversation-participants',
      params,
      ok: ['mention-suggestions/rx-participants', requestId],
      fail,
    },
  }
}

onEvent('mention-suggestions/search-for-suggestions', ({ state, newId }, search) => {
  const currentRequestId = newId()
  return [
    { state: { ...state, mentionSuggestions: { ...search, limit: pageSize, currentRequestId, suggestions: null } } },
    ask(search, pageSize, currentRequestId),
  ]
})

// The searches have no cursor, so the first ones are asked for again along with the next.
onEvent('mention-suggestions/show-more', ({ state, newId }) => {
  const { mentionSuggestions: search } = state
  if (search.searchString === null || search.currentRequestId !== null) return undefined
  const [currentRequestId, limit] = [newId(), search.suggestions.length + pageSize]
  return [
    { state: { ...state, mentionSuggestions: { ...search, limit, currentRequestId } } },
    ask(search, limit, currentRequestId),
  ]
})

onEvent('mention-suggestions/clear-suggestions', ({ state }) => ({
  state: withFields(state, { mentionSuggestions: initialMentionSuggestions }),
}))

/** Undefined when a newer search has begun, or the suggestions were cleared. */
function findAnswered(state: State, requestId: Uuid, suggestions: Suggestion[]): State | undefined {
  const search = state.mentionSuggestions
  if (search.currentRequestId !== requestId) return undefined
  return { ...state, mentionSuggestions: { ...search, currentRequestId: null, suggestions } }
}

// Sending turns a typed name into an id only for known people, so the suggested ones are stored at once. A search may
// give only a part of their record: they are stored as outdated, for a screen that shows more of them to ask for the
// whole. Only those who came without a name are asked for here.
function takePeople(state: State, now: Date, requestId: Uuid, found: (KnownOrgUser | { user_id: Uuid })[]) {
  const people = found.slice(0, state.mentionSuggestions.limit)
  const suggestions = people.flatMap(({ user_id }) => (user_id ? [{ user_id }] : []))
  const answered = findAnswered(state, requestId, suggestions)
  const orgId = state.mentionSuggestions.scope?.orgId
  if (!answered || !orgId) return undefined
  return {
    state: updateOrgState(answered, orgId, (org) => {
      const unknown = people
        .filter((person) => 'name' in person)
        .filter(({ user_id = '' }) => !org.orgUsers.has(user_id))
      return withOrgUsers(org, unknown, new Date(0), now)
    }),
    fetchStale: { orgId, orgUsers: people.flatMap((person) => ('name' in person ? [] : person.user_id)) },
  }
}

onEvent('mention-suggestions/rx-participants', ({ state, now }, requestId, participants) =>
  takePeople(state, now, requestId, participants.map(getParticipantOrgUser)),
)

onEvent('mention-suggestions/rx-org-users', ({ state, now }, requestId, people) =>
  takePeople(state, now, requestId, people),
)

onEvent('mention-suggestions/rx-timelines', ({ state }, requestId, { timelines }) => {
  const answered = findAnswered(state, requestId, timelines)
  return answered && { state: answered }
})

onEvent('mention-suggestions/rx-fail-suggestions', ({ state }, requestId, failure) => {
  // Those that are shown stay, and more can be asked for again.
  const { suggestions: shown } = state.mentionSuggestions
  const answered = findAnswered(state, requestId, shown ?? [])
  if (!answered) return undefined
  return [
    { state: shown ? withBranch(answered, 'mentionSuggestions', { limit: shown.length }) : answered },
    // Whoever may post but see no news is refused the hashtags, and can write one all the same.
    !isOutOfReach(failure) && { dispatch: ['report-api-failure', failure] },
  ]
})
