// Keeps who is in a conversation: its addressees, and how many people they come to.
import { onEvent } from '../core/events'
import { keepIfEqual } from '../core/values'
import type { ConversationAddressee } from '../model/conversations/addressee'
import { getIntersectionGroups } from '../model/groups/intersection'
import type { Uuid } from '../model/schema'
import { updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'rx-conversation-addressees': [orgId: Uuid, conversationId: Uuid, addressees: ConversationAddressee[]]
    'rx-participant-count/ok': [orgId: Uuid, conversationId: Uuid, count: number]
  }
}

function getGroupIds({ addressee_type: type, addressee_id: id, intersection }: ConversationAddressee): Uuid[] {
  if (type === 'intersection') return intersection ? getIntersectionGroups(intersection) : []
  return type === 'group' ? [id] : []
}

// The groups are fetched even when they are fresh: the screens that list addressees show member counts. The people are
// left to the rows, since there may be thousands.
onEvent('rx-conversation-addressees', ({ state }, orgId, conversationId, addressees) => {
  const groupIds = [...new Set(addressees.flatMap(getGroupIds))]
  return [
    {
      state: updateOrgState(state, orgId, ({ conversationAddressees: all }) => ({
        conversationAddressees: all.set(conversationId, keepIfEqual(all.get(conversationId), addressees)),
      })),
    },
    groupIds.length > 0 && {
      api: { operation: 'get-groups-in-org', params: { orgId, groupIds }, ok: ['rx-groups-in-org', orgId] },
    },
  ]
})

onEvent('rx-participant-count/ok', ({ state }, orgId, conversationId, count) => ({
  state: updateOrgState(state, orgId, (org) => ({
    conversationParticipantCounts: org.conversationParticipantCounts.set(conversationId, count),
  })),
}))
