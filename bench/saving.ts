// Saving and restoring a full pruned state, against JSON with the same data.
import { Dict } from '../src/core/dict'
import { readPlainEdn } from '../src/core/edn/read'
import type { State } from '../src/core/store'
import { withCached } from '../src/state/cache'
import { toEntryByLastMessage } from '../src/state/org/conversationLists'
import { messageToEntry, newConversationMessages } from '../src/state/org/messages'
import { initialOrgState, type OrgState } from '../src/state/org/orgState'
import { withOrgUsers } from '../src/state/org/people'
import { restoreAppDb, serializeAppDb } from '../src/state/saving/savedState'
import { initialAppDb } from '../src/state/tree'
import { initialWindowList } from '../src/state/windowList/windowList'
import { aConversation, aFeedPost, aMessage, anAuthToken, anId, anOrg, anOrgUser, orgId } from '../test/support/records'
import { type Measurement, measureRatio } from './measure'

const now = new Date()
const count = (length: number) => Array.from({ length }, (_, i) => i)
const getUserId = (n: number) => anId(1000 + (n % 100))

function createMessage(n: number) {
  const body = `Message ${n}: can somebody take the "late" shift on Friday, @${getUserId(n + 1)}? Thanks a lot!`
  const ids = { id: anId(10_000 + n), client_id: anId(20_000 + n), author_id: getUserId(n) }
  return aMessage({ ...ids, body, message_time: new Date(now.getTime() - n * 60_000) })
}

/** As much as saving keeps: ten conversations of twenty messages each, here by a hundred people. */
function createFullState(): State {
  const chats = count(10).map((n) => ({ id: anId(n), messages: count(20).map((i) => createMessage(n * 20 + i)) }))
  const posts = chats.map(({ id, messages }) => {
    const recent = messages.slice(-3).map((message) => ({ ...message, body: message.body ?? '', reply_to: undefined }))
    return aFeedPost({ conversation_id: id, conversation_recent_messages: ['group', { messages: recent as never }] })
  })
  const people = count(100).map((n) => anOrgUser({ user_id: getUserId(n), name: `Person ${n}`, username: `p${n}` }))
  const org: OrgState = {
    ...initialOrgState,
    ...withOrgUsers(initialOrgState, people, now),
    conversations: withCached(
      initialOrgState.conversations,
      chats.map(({ id }) => aConversation({ id })),
      ({ id }) => id,
      now,
    ),
    conversationsView: {
      ...initialOrgState.conversationsView,
      windowList: { ...initialWindowList, showing: posts.map(toEntryByLastMessage) },
    },
    conversationMessages: Dict.from(
      chats.map(({ id, messages }) => {
        const windowList = { ...initialWindowList, showing: messages.map(messageToEntry) }
        return [id, { ...newConversationMessages(id), windowList }]
      }),
    ),
  }
  const user = { ...initialAppDb.user, authUser: anAuthToken() }
  return { ...initialAppDb, user, orgs: { [orgId]: anOrg() }, orgStates: { [orgId]: org }, selectedOrgId: orgId }
}

export function measureSaving(): Measurement[] {
  const state = createFullState()
  const text = serializeAppDb(state, now)
  // What the file holds, as plain objects, with lists for its sets and Dates for its instants.
  const json = JSON.stringify(readPlainEdn(text), (_, value) => (value instanceof Set ? [...value] : value))
  const data = JSON.parse(json, (_, value) =>
    /^\d{4}-\d\d-\d\dT/.test(`${typeof value === 'string' && value}`) ? new Date(value) : value,
  )
  const restore = () => restoreAppDb(readPlainEdn(text), now)
  if (!restore().ok) throw new Error('The saved state is refused')
  const size = `${Math.round(text.length / 1000)} kB`
  const rounds = { warmUps: 20, rounds: 61 }
  return [
    {
      name: `pruning and writing a state of ${size} / JSON.stringify`,
      // The search makes the engine join the text's pieces, which it would otherwise put off.
      ratio: measureRatio(
        () => serializeAppDb(state, now).lastIndexOf('}'),
        () => JSON.stringify(data),
        rounds,
      ),
      aim: 10,
    },
    {
      name: 'reading, mapping and checking it / JSON.parse',
      ratio: measureRatio(restore, () => JSON.parse(json), rounds),
      aim: 10,
    },
  ]
}
