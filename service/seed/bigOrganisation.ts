// Makes the ferry company as big as the largest organisations, to see whether the client stays quick there. Every
// record follows from its number. Ann takes part in all of the conversations.
import type { ConversationType } from '../../src/model/conversations/kinds'
import { dayInMs } from '../../src/model/dates'
import type { GroupFlavour } from '../../src/model/groups/group'
import { permissionKeys } from '../../src/model/permissions/keys'
import type { Uuid } from '../../src/model/schema'
import { raiseCount } from '../counts'
import { type Data, getOrgUser, getSeat, type Thread } from '../data'
import { newGroup } from '../hierarchy'
import { withEditedPoll } from '../operations/polls'
import { addMessage, addThread, markSeen } from '../threads'
import { newTimeline } from '../timelines'
import { createColleague } from './directory'
import { fixedId, groupIds, orgIds, userIds } from './ids'

/**
 * Adds 30,000 people, 40 harbours, 1,960 crews, 360 hashtags and 3,002 conversations to the
 * ferries. Names, ids and memberships are computed from an index by the small helpers, so a
 * person's harbour, crew and chats agree without any lookup. The people are added before the
 * chats, which take their members from the same ids. All of it is written into the `data` that is
 * passed along, where Ann and Yusuf have to exist already.
 */
const firstNames = 'Anders Berit Cecilie Daniel Eva Filip Gunnar Hanne Ivar Janne'.split(' ')
const middleNames = 'Aksel Bjørg Dagny Erik Helge Kirsten Lars Marit Nils Ragna'.split(' ')
const places = 'Berg Dal Eik Fjell Fure Gran Hall Haug Kalv Lang Lind Nord Ram Sand Sol Torn Ulv Vest Ås Øst'.split(' ')
const endings = 'vik nes holm stad eng berg bø fjord heim land lund rud strand tun ås'.split(' ')

const org_id = orgIds.ferries
const harbours = 40
/**
 * This has to stay a multiple of `harbours`, otherwise the members of one crew would be spread
 * over several harbours.
 */
const crews = 49 * harbours
/**
 * The numbers start at 1001 to stay clear of the named staff and of the summer workers, who have
 * 101 to 200.
 */
const toPersonId = (i: number) => fixedId('user', 1001 + i)
/**
 * Takes the index of a person or of a crew alike: 45 gives harbour 5, which is group 1006.
 */
const toHarbourId = (i: number) => fixedId('group', 1001 + (i % harbours))

function count<T>(length: number, create: (i: number) => T): T[] {
  return Array.from({ length }, (_, i) => create(i))
}

/**
 * The index may be a fraction, so a caller can divide it to make a word change more slowly, and it
 * wraps at the end of the list. For 45, `getPlace` takes place 5 and ending 2 (from 45 / 20),
 * which gives "Granholm".
 */
const pick = (list: string[], i: number) => list[Math.floor(i) % list.length] ?? ''
/** Gives 300 different names, and then the same again. */
const getPlace = (i: number) => pick(places, i) + pick(endings, i / places.length)
/**
 * Reduces the index just as `toHarbourId` does, which keeps name and id together.
 */
const getHarbour = (i: number) => `${getPlace(i % harbours)} harbour`

function addPeople(data: Data): void {
  // Whatever `createColleague` is not told comes from Yusuf's account.
  const model = getOrgUser(data, org_id, userIds.yusuf)
  const people = count(30_000, (i) => {
    // The first name changes with every person, the middle name after 10 and the place after 100,
    // so 10 × 10 × 300 makes exactly 30,000 different names, and as many usernames. Number 1234 is
    // Eva Erik Ramvik.
    const name = `${pick(firstNames, i)} ${pick(middleNames, i / 10)} ${getPlace(i / 100)}`
    return createColleague(model, 1001 + i, name, { location: getHarbour(i), location_id: [toHarbourId(i)] })
  })
  data.orgUsers.push(...people)

  function addGroup(id: Uuid, name: string, flavour: GroupFlavour, parentId: Uuid, members: Uuid[]) {
    data.groups.push({ group: newGroup({ org_id, id, name, flavour }), parentId, userIds: members, managerIds: [] })
  }
  for (let i = 0; i < harbours; i++) {
    // A harbour has no direct members, as its people are in the crews below it.
    addGroup(toHarbourId(i), getHarbour(i), 'org_user__location_id', groupIds.ferries, [])
  }
  for (let i = 0; i < crews; i++) {
    // Deals the people out like cards: person k goes to crew k % 1960. The first 600 crews get 16
    // members and the other 1,360 get 15, which makes 30,000. As 1,960 is divisible by 40, each
    // member's own harbour is also the parent of the crew.
    const members = count(Math.ceil((people.length - i) / crews), (j) => toPersonId(i + j * crews))
    // Crew 81 is the third of harbour 1, since 81 / 40 rounds down to 2. Each harbour counts its
    // crews from 1 to 49.
    const name = `${getPlace(i % harbours)} crew ${Math.floor(i / harbours) + 1}`
    addGroup(fixedId('group', 2001 + i), name, 'org_user__function_id', toHarbourId(i), members)
  }
}

function addHashtags(data: Data): void {
  for (let i = 0; i < 400 - harbours; i++) {
    const name = `#sailing${i + 1}`
    const id = fixedId('timeline', 1001 + i)
    data.timelines.push(newTimeline({ org_id, id, owner_type: 'org', owner_id: org_id, timeline_tag: name, name }))
  }
}

/** A conversation of Ann and the others. It holds one message, from the first of them. */
function addChat(data: Data, number: number, type: ConversationType, name: string | null, others: Uuid[], time: Date) {
  const ids = { org_id, id: fixedId('chat', number), creator_id: userIds.ann }
  const thread = addThread(data, { ...ids, type, name, created_at: time }, [userIds.ann, ...others])
  // The message ids derive from the number of the chat, so each chat needs a number of its own.
  addMessage(thread, {
    id: fixedId('message', number * 1000),
    client_id: fixedId('client', number * 1000),
    author_id: others[0] ?? userIds.ann,
    message_time: time,
    body: 'See you at the quay.',
  })
  return thread
}

function addChats(data: Data, start: Date): void {
  for (let i = 0; i < 3000; i++) {
    // Odd numbers become private chats with one other person, even ones named groups with five.
    const [type, name, size] = i % 2 ? (['private', null, 1] as const) : (['group', `${getPlace(i)} rota`, 5] as const)
    const others = count(size, (j) => toPersonId(i + j))
    // Each chat is a minute older than the one before it, starting four days back.
    const thread = addChat(data, 1001 + i, type, name, others, new Date(start.getTime() - 4 * dayInMs - i * 60_000))
    const { participant } = getSeat(thread, userIds.ann)
    // Ann has yet to read the first 1,000, which are the newest of these, and has seen the other
    // 2,000.
    if (i < 1000) raiseCount(data, participant, 'conversation')
    else markAllSeen(thread, [userIds.ann])
  }
}

function markAllSeen(thread: Thread, readers: Uuid[]): void {
  for (const id of readers) for (const message of thread.messages) markSeen(getSeat(thread, id).participant, message)
}

/** The newest two conversations, of the same 5,000 people. */
function addCrowdedChats(data: Data, start: Date): void {
  const crowd = count(5000, toPersonId)
  const aMinuteAgo = new Date(start.getTime() - 60_000)
  // Only the first 2,000 of the 5,000 have seen the message.
  markAllSeen(addChat(data, 9001, 'group', 'All hands', crowd, start), crowd.slice(0, 2000))

  const thread = addChat(data, 9002, 'poll', 'When is the summer party?', crowd, aMinuteAgo)
  const options = ['In June', 'In August'].map((name, i) => ({ id: fixedId('option', 101 + i), name }))
  const ids = { org_id, conversation_id: thread.conversation.id }
  // The votes alternate between options 101 and 102, so each gets 2,000, and the last 1,000 people
  // have not voted. The ids have to match those in `options`.
  thread.pollOrSwap = {
    ...withEditedPoll({}, thread.conversation, { options }),
    poll_conversation_votes: crowd.slice(0, 4000).map((user_id, i) => {
      return { ...ids, user_id, vote: fixedId('option', 101 + (i % 2)), vote_timeuuid: null, vote_timestamp: start }
    }),
  }
}

/** Leaves to the caller what follows from who is in which group. */
export function addBigOrganisation(data: Data, start: Date): void {
  const ann = getOrgUser(data, org_id, userIds.ann)
  // Ann is the creator of both chats with 5,000 others. The set is replaced rather than changed,
  // as it may be shared with another account.
  ann.auth_role = new Set([...ann.auth_role, permissionKeys.createLargeConversations])
  addPeople(data)
  addHashtags(data)
  addChats(data, start)
  addCrowdedChats(data, start)
}
