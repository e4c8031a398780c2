// Conversations and their participants.
import { randomUUID } from 'node:crypto'
import { isEqual } from '../../src/core/values'
import { ConversationsByIdQuerySchema, SearchQuerySchema } from '../../src/model/api/conversations'
import { ParticipantUpdateSchema, type ParticipantWithOrgUser } from '../../src/model/conversations/participant'
import { getOrgUserDenorm } from '../../src/model/people/denorm'
import type { OrgUser } from '../../src/model/people/orgUser'
import type { Uuid } from '../../src/model/schema'
import { setMute } from '../activity'
import { announceCreation } from '../broadcast'
import { getOrgUser, getSeat, getSeats, isActive, type Seat, takeTime } from '../data'
import { refuse } from '../http'
import { bySortName, isPersonFoundBy } from '../names'
import { type ConversationCall, inConversation, inOrg, type OrgCall } from '../routing'
import { addThread } from '../threads'
import { isInAudience } from '../timelines'
import { toBundle } from '../views'

/** Conversations that are unknown, or none of the caller's, are left out. */
function getNamedSeats({ data, orgUser, body }: OrgCall): Seat[] {
  const ids = body(ConversationsByIdQuerySchema)['conversation-ids']
  // Starting from the caller's own seats is what keeps other people's conversations out. It also
  // means that the rows come in the order of the seats, not of the ids, and that an id given twice
  // yields one row.
  return getSeats(data, orgUser).filter(({ thread }) => ids.includes(thread.conversation.id))
}

function findPrivateChat({ data, orgUser, me }: OrgCall, otherId: Uuid): Seat | undefined {
  const pair = new Set([me, otherId])
  // Sets are compared by content, so it does not matter who opened the chat. For a chat with
  // oneself the pair has one member, and it finds only a conversation whose participants are
  // exactly that one person.
  return getSeats(data, orgUser).find(({ thread }) => isEqual(thread.conversation.participant_ids, pair))
}

function createPrivateChat(call: OrgCall, other: OrgUser): Seat {
  const { data, org, me } = call
  // Checked only on creation. A chat that already exists is found before this is reached, so it
  // still opens after the other person has left.
  if (!isActive(other)) refuse(403, 'The user is no longer a member of this org')
  const fields = { org_id: org.id, id: randomUUID(), creator_id: me, created_at: takeTime(data) }
  const thread = addThread(data, { ...fields, type: 'private' }, [me, other.user_id])
  announceCreation(call, thread)
  // The caller's seat, not the other person's, because the reply is built from the side of whoever
  // asked.
  return getSeat(thread, me)
}

function getPeople({ data, org, thread }: ConversationCall): ParticipantWithOrgUser[] {
  // The filter comes first for two reasons: it makes a new array, so that sorting leaves the
  // stored order alone, and it keeps only people with a participant record, which `getSeat` is
  // then asked for. The audience test comes last because it needs that record.
  return data.orgUsers
    .filter(({ org_id, user_id }) => org_id === org.id && thread.participants.has(user_id))
    .sort(bySortName)
    .map((orgUser) => {
      return { 'conversation-participant': getSeat(thread, orgUser.user_id).participant, 'org-user': orgUser }
    })
    .filter((person) => isInAudience(data, { thread, participant: person['conversation-participant'] }))
}

export const conversationRoutes = [
  ...inOrg({
    'POST conversations': (call) => getNamedSeats(call).map(toBundle),
    'POST conversations/participants': (call) => getNamedSeats(call).map(({ participant }) => participant),

    'GET private-conversations/:me/:userId'(call) {
      const other = getOrgUser(call.data, call.org.id, call.params.userId)
      // A GET that may write: the first call for a pair creates the chat and announces it, and
      // later calls find it.
      return toBundle(findPrivateChat(call, other.user_id) ?? createPrivateChat(call, other))
    },
  }),

  ...inConversation({
    'GET participant-count': (call) => ({ count: getPeople(call).length }),
    'GET participant-org-users': getPeople,

    'GET participants'(call) {
      const { q = '', limit } = call.query(SearchQuerySchema)
      // The limit is applied after the search, so it counts matches and not people looked at.
      // Without a limit, `slice` runs to the end. The name and other details of the org user are
      // attached to a copy, so the participant record itself stays as it was.
      return getPeople(call)
        .filter((person) => isPersonFoundBy(q, person['org-user']))
        .map((person) => ({
          ...person['conversation-participant'],
          org_user_denorm: getOrgUserDenorm(person['org-user']),
        }))
        .slice(0, limit)
    },

    'GET participants/:me': ({ participant }) => participant,

    // Clients send the whole record. What else it holds may be stale, or, like the role, is not theirs to set.
    'POST participants/:me'(call) {
      const { participant } = call
      // An absent field means its default, not "leave as it is": a body without `archived` takes
      // the conversation out of the archive, and one without `mute` hands `setMute` an empty
      // object.
      const { mute = {}, archived = false } = call.body(ParticipantUpdateSchema)
      setMute(call, participant, mute)
      // Changes the participant in place and returns that same object, so the reply also shows
      // what `setMute` did to it and the role that was already there.
      return Object.assign(participant, { archived })
    },
  }),
]
