// Muting and archiving a conversation. Both change the user's participant record. They show at once, and go back to what
// the service has if the request fails.
import { type Inputs, type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import { type ConversationParticipant, ParticipantUpdateSchema } from '../model/conversations/participant'
import { selectFields } from '../model/derive'
import type { MutePreferences } from '../model/notifications/mute'
import type { Uuid } from '../model/schema'
import { withRecords } from '../state/cache'
import { defineChange, withUnconfirmed } from '../state/changes.events'
import { findOrgState, updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'conversations/toggle-conversation-mute': [conversationId: Uuid, toggle: string]
    /** Switches off every mute of the conversation, of whatever kind. */
    'conversations/unmute': [conversationId: Uuid]
    'conversations/toggle-archive-tolk': [conversationId: Uuid]
    /** Without a toggle, archiving keeps the mutes and unarchiving switches them all off. */
    'conversations/archive&mute-toggle': [conversationId: Uuid, toggle?: string | undefined]
    /** The service may have no such record. */
    'rx-conversation-participant': [orgId: Uuid, conversationId: Uuid, participant: ConversationParticipant | undefined]
    /** The live stream has told of it. The service archives a retired conversation for everybody. */
    'conversations/rx-retired': [orgId: Uuid, conversationId: Uuid]
  }
}

interface Settings {
  archived: boolean
  mute: MutePreferences
}

type ParticipantChange = Partial<Settings> & Pick<Settings, 'mute'>

const reverse = (mute: MutePreferences, toggle: string) => ({ [toggle]: !mute[toggle] })
const switchOff = (mute: MutePreferences) => Object.fromEntries(Object.keys(mute).map((toggle) => [toggle, false]))

interface Target {
  orgId: Uuid
  /** Of the conversation. */
  id: Uuid
}

const findParticipant = (state: State, { orgId, id }: Target) =>
  findOrgState(state, orgId)?.conversationParticipants.get(id)

/** The record as the user sees it, and as the service is to have it. */
export function withChange<Known extends Partial<ConversationParticipant>>(known: Known, change: ParticipantChange) {
  return { ...known, archived: change.archived ?? known.archived === true, mute: { ...known.mute, ...change.mute } }
}

export const participantChange = defineChange('participant', {
  fetch: ({ orgId, id }: Target, userId) => ({
    operation: 'get-conversation-participant',
    params: { orgId, conversationId: id, userId },
  }),
  // Where the service gives no record, the known one must do, and the service decides about the change.
  read: (found: Partial<ConversationParticipant> | undefined, to, state) => found ?? findParticipant(state, to) ?? {},
  merge: (newest: Partial<ConversationParticipant> = {}, change: ParticipantChange) => withChange(newest, change),
  send: ({ orgId, id }, wanted, userId) => ({
    operation: 'upsert-conversation-participant',
    params: {
      participant: {
        ...selectFields(ParticipantUpdateSchema, { ...wanted, participant_type: wanted.participant_type ?? 'user' }),
        org_id: orgId,
        conversation_id: id,
        participant_id: userId,
      },
    },
  }),
  store(_, { orgId, id }, { archived, mute }, reply: ConversationParticipant) {
    const newest = { archived, mute, ...reply }
    return { newest, dispatch: ['rx-conversation-participant', orgId, id, newest] }
  },
  // No frame of the live stream would tell of the change.
  recheck: ({ orgId, id }) => ['conversations/fetch-doubted', orgId, id],
})

function change({ state }: Inputs, id: Uuid, decide: (shown: Settings) => ParticipantChange): Outcome {
  const to = { orgId: state.selectedOrgId ?? '', id }
  const stored: Partial<ConversationParticipant> = findParticipant(state, to) ?? {}
  return participantChange.change(state, to, (earlier = { mute: {} }) => {
    const decided = decide(withChange(stored, earlier))
    return { ...earlier, ...decided, mute: { ...earlier.mute, ...decided.mute } }
  })
}

onEvent('conversations/toggle-conversation-mute', (inputs, conversationId, toggle) =>
  change(inputs, conversationId, ({ mute }) => ({ mute: reverse(mute, toggle) })),
)

onEvent('conversations/unmute', (inputs, conversationId) =>
  change(inputs, conversationId, ({ mute }) => ({ mute: switchOff(mute) })),
)

onEvent('conversations/toggle-archive-tolk', (inputs, conversationId) =>
  change(inputs, conversationId, ({ archived }) => ({ archived: !archived, mute: archived ? { all: false } : {} })),
)

onEvent('conversations/archive&mute-toggle', (inputs, conversationId, toggle) =>
  change(inputs, conversationId, ({ archived, mute }) => {
    if (toggle !== undefined) return { archived: !archived, mute: reverse(mute, toggle) }
    return { archived: !archived, mute: archived ? switchOff(mute) : {} }
  }),
)

onEvent('rx-conversation-participant', ({ state }, orgId, conversationId, participant) => {
  const org = findOrgState(state, orgId)
  if (!participant || !org) return undefined
  const wasArchived = org.conversationParticipants.get(conversationId)?.archived === true
  const archived = participant.archived === true
  const stored = updateOrgState(state, orgId, ({ conversationParticipants: all }) => ({
    conversationParticipants: withRecords(all, [participant], () => conversationId),
  }))
  // A conversation that is retired goes into the archive. This reply may be from before that, so the service is asked again.
  if (!archived && org.retiredIds.includes(conversationId)) {
    const retiredIds = org.retiredIds.filter((id) => id !== conversationId)
    return {
      state: updateOrgState(stored, orgId, () => ({ retiredIds })),
      dispatch: ['conversations/fetch-doubted', orgId, conversationId],
    }
  }
  return [
    { state: stored, dispatch: ['remove-conversation-from-list', orgId, { archived: !archived }, conversationId] },
    archived !== wasArchived && {
      dispatch: ['conversations/update-recent-conversations', orgId, { archived, point: 'replace' }],
    },
  ]
})

// A request to mute holds the whole record. One that left before the retirement and is carried out after it takes the
// conversation out of the archive again. So a change that is still on its way now archives too.
onEvent('conversations/rx-retired', ({ state }, orgId, id) => {
  const stored = updateOrgState(state, orgId, ({ retiredIds, conversationParticipants: all }) => {
    const known = all.get(id)
    return {
      retiredIds: [...retiredIds, id],
      conversationParticipants: all.set(id, known && { ...known, archived: true }),
    }
  })
  const unconfirmed = participantChange.find(findOrgState(state, orgId)?.unconfirmedChanges, id)
  return {
    state: withUnconfirmed(stored, 'participant', { orgId, id }, unconfirmed && { archived: true, ...unconfirmed }),
  }
})
