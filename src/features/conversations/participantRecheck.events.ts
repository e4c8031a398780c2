// The user may archive or mute a conversation on another device. The live stream tells of that only with the next change
// of the conversation. So after every connection the user's participant records are fetched again, and each row moves to
// the list it belongs in.
import type { Dict } from '../../core/dict'
import { type AppEvent, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { PartlyRead } from '../../model/api/partlyRead'
import type { ConversationParticipant } from '../../model/conversations/participant'
import type { Uuid } from '../../model/schema'
import { withRecords } from '../../state/cache'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { findList } from '../../state/windowList/addresses'

interface Asked {
  orgId: Uuid
  conversationIds: Uuid[]
  /** The records at the time of asking. */
  known: Dict<ConversationParticipant>
}

declare module '../../core/events' {
  interface Events {
    'dedup-conversation-participants': [orgId: Uuid]
    'mg-webui.handlers.fetch/rx-get-participants-for-conversation-ids': [
      asked: Asked,
      participants: PartlyRead<ConversationParticipant>,
    ]
  }
}

function getRows(state: State, orgId: Uuid) {
  return [false, true].flatMap((archived) =>
    (findList(state, ['conversations', orgId, archived])?.showing ?? []).map(({ item: post }) => ({ post, archived })),
  )
}

onEvent('dedup-conversation-participants', ({ state }, orgId) => {
  const known = findOrgState(state, orgId)?.conversationParticipants
  const conversationIds = [...new Set(getRows(state, orgId).map(({ post }) => post.conversation_id))]
  if (!known || conversationIds.length === 0) return undefined
  return {
    api: {
      operation: 'get-participants-for-conversation-ids',
      params: { orgId, conversationIds },
      ok: ['mg-webui.handlers.fetch/rx-get-participants-for-conversation-ids', { orgId, conversationIds, known }],
      fail: ['warn', { level: 'warning', message: 'Could not refresh conversation data. Try again later.' }],
    },
  }
})

onEvent('mg-webui.handlers.fetch/rx-get-participants-for-conversation-ids', ({ state }, asked, received) => {
  const { orgId } = asked
  const present = findOrgState(state, orgId)?.conversationParticipants
  if (!present) return undefined
  // A record that changed while the request was on its way may be newer than the reply's.
  const current = received.filter(({ conversation_id: id }) => present.get(id) === asked.known.get(id))
  const participants = withRecords(present, current, ({ conversation_id }) => conversation_id)
  const askedIds = new Set(asked.conversationIds)

  const rows = getRows(state, orgId)
  const moves = rows.flatMap(({ post, archived: isInArchive }): AppEvent[] => {
    const participant = participants.get(post.conversation_id)
    const archived = participant?.archived === true
    // Its record may be among those that could not be read.
    if (!participant && received.dropped) return []
    if (!askedIds.has(post.conversation_id) || (participant && archived === isInArchive)) return []
    const removal: AppEvent = ['remove-conversation-from-list', orgId, { archived: isInArchive }, post.conversation_id]
    const isListedTwice = rows.some(
      (row) => row.archived === archived && row.post.conversation_id === post.conversation_id,
    )
    // An outdated row would overwrite the newer copy that the other list has fetched, or is about to.
    const isOutdated = findList(state, ['conversations', orgId, isInArchive])?.outdated
    if (!participant || isListedTwice || isOutdated) return [removal]
    return [
      removal,
      ['conversations/rx-recent-conversations', orgId, { archived, stream: true }, { posts: [{ ...post, archived }] }],
    ]
  })
  return { state: updateOrgState(state, orgId, () => ({ conversationParticipants: participants })), dispatchAll: moves }
})
