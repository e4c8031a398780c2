// Turns the sample texts into the records that the stand-in starts with.
import { printMediaRef, withAspectRatio } from '../../src/model/conversations/mediaRef'
import type { Timeline } from '../../src/model/feeds/timeline'
import type { Uuid } from '../../src/model/schema'
import { raiseCount } from '../counts'
import { type Data, getSeat, type Thread } from '../data'
import { getGroupNode, refreshHierarchy } from '../hierarchy'
import { addMessage, addThread, findQuote, getMentionedIds, markSeen } from '../threads'
import { ensureTimeline, newTimeline, refreshTimelines } from '../timelines'
import { addActivity } from './activity'
import { addAdministration } from './administration'
import { addBigOrganisation } from './bigOrganisation'
import { type Chat, chats } from './chats'
import { addDirectory } from './directory'
import { createGifFiles, gifs } from './gifs'
import { helpdeskFiles } from './helpdesk'
import { chatIds, fixedId, groupIds, orgIds, type Person, timelineIds, userIds } from './ids'
import { themeFiles } from './looks'
import { addMedia } from './media'
import { type Post, posts } from './news'
import { createGroups, createOrgs, createOrgUsers, getStaffOf } from './people'
import { createPictureFiles, getAspectRatio, getPicturePath, type Picture } from './pictures'
import { createPoll, createShiftSwap } from './pollAndSwap'
import { getTime, type Line } from './script'
import { tolkappFiles } from './tolkapps'

/**
 * Puts the seed together in two stages: the literal holds what can be made without other records,
 * and the calls below add to it. Their order matters. Chats and posts need the groups and
 * timelines of the literal, and the two refresh calls go through what has been added before them.
 */
export function createSeed(start: Date, password: string, isBig: boolean): Data {
  const data: Data = {
    accounts: (['ann', 'ben', 'cara', 'dan', 'samira'] as const).map((person) => {
      return { id: userIds[person], password, deviceTokens: new Set() }
    }),
    loginsByToken: new Map(),
    orgs: createOrgs(start),
    orgUsers: createOrgUsers(start),
    groups: createGroups(start),
    timelines: [
      createTimeline(orgIds.ferries, timelineIds.news, 'news', 'Company News'),
      createTimeline(orgIds.ferries, timelineIds.announcements, 'announcements', 'Announcements'),
      createTimeline(orgIds.ferries, timelineIds.newFerry, '#newferry', '#newferry'),
      createTimeline(orgIds.museum, timelineIds.museumNews, 'news', 'Museum News'),
    ],
    timelineParticipants: [],
    threads: new Map(),
    counts: new Map(),
    activity: [],
    files: new Map([...createPictureFiles(), ...createGifFiles(), ...themeFiles, ...helpdeskFiles, ...tolkappFiles]),
    uploads: [],
    gifs,
    jobs: [],
    invitations: [],
    lastTime: start.getTime(),
  }
  addDirectory(data, start)
  addAdministration(data, start)
  // Chats come before posts. addLines numbers messages by how many threads there are, so a chat
  // put in the middle of the list shifts the message ids of every chat and post after it.
  for (const chat of chats) addChat(data, chat, start)
  // Ids count from 1 in the order of the list: the first post gets number 1. A new post at the end
  // leaves the ids of the others as they are.
  for (const [i, post] of posts.entries()) addPost(data, fixedId('post', i + 1), post, start)
  addMedia(data, start)
  if (isBig) addBigOrganisation(data, start)
  refreshHierarchy(data)
  // This reads the groups and the hashtags in post names, so it has to follow both. A post with
  // the tag #newferry finds the timeline from the literal by its key, which therefore keeps its
  // fixed id.
  refreshTimelines(data)
  addActivity(data, start)
  return data
}

/**
 * The org is both the home and the owner of such a timeline, hence org_id twice. refreshTimelines
 * looks up hashtags by the same kind of key.
 */
function createTimeline(org_id: Uuid, id: Uuid, timeline_tag: string, name: string): Timeline {
  return newTimeline({ org_id, id, owner_type: 'org', owner_id: org_id, timeline_tag, name })
}

/**
 * The first post for a location makes its timeline, and later posts find that one. The key is the
 * same as in refreshTimelines, so the refresh adds no second timeline for the group.
 */
function getLocationTimeline(data: Data, location: keyof typeof groupIds): Timeline {
  const { org_id, id, name } = getGroupNode(data, orgIds.ferries, groupIds[location]).group
  return ensureTimeline(data, { org_id, owner_type: 'group', owner_id: id, timeline_tag: 'news' }, name)
}

function toUserIds(people: Person[]): Uuid[] {
  return people.map((person) => userIds[person])
}

/**
 * Gives a list of one, or null without a picture. Conversations store the list as it is, while
 * addLines prints each ref for a message.
 */
function toMediaRefs(picture: Picture | undefined) {
  return picture ? [withAspectRatio({ type: 'image', path: getPicturePath(picture) }, getAspectRatio(picture))] : null
}

function addChat(data: Data, chat: Chat, start: Date): void {
  // Defaults are filled in from left to right, so `name` must stand before `type`, which depends
  // on it: a chat with a name becomes a group, one without becomes private. Other types, such as a
  // poll, have to be given in the chat.
  const { key, org = 'ferries', name = null, type = name ? 'group' : 'private', cover, people, lines } = chat
  const ids = { org_id: orgIds[org], conversation_id: chatIds[key] }
  // One minute before the first line, so that the conversation is older than its messages. A chat
  // without lines counts from '0m' instead.
  const created_at = new Date(getTime(lines[0]?.[0] ?? '0m', start).getTime() - 60_000)
  // The first person listed is the creator, whom addThread makes admin, so the order of `people`
  // has meaning. An empty list gives null.
  const [creator_id = null] = toUserIds(people)
  const conversation = { org_id: ids.org_id, id: ids.conversation_id, name, creator_id, created_at }
  const disable_replies = chat.repliesDisabled ?? false
  const thread = addThread(
    data,
    { ...conversation, type, disable_replies, media_ref: toMediaRefs(cover) },
    toUserIds(people),
  )
  if (type === 'poll') thread.pollOrSwap = createPoll(ids, start)
  if (type === 'shiftswap') thread.pollOrSwap = createShiftSwap(ids, start)
  addLines(data, thread, lines, start)

  // Runs after addLines, because what somebody has seen is counted back from the last message.
  for (const person of people) {
    const { participant } = getSeat(thread, userIds[person])
    const unread = chat.unread?.[person] ?? 0
    // With 10 messages and 3 unread this is at(-4), the seventh message, which leaves three after
    // it. When everything is unread there is no such message, and the participant keeps the null
    // from newParticipant.
    const lastSeen = thread.messages.at(-1 - unread)
    if (lastSeen) markSeen(participant, lastSeen)
    // One call for each unread message, so that the count agrees with the place of the last seen
    // message.
    for (let i = 0; i < unread; i++) raiseCount(data, participant, 'conversation')
    if (person === chat.mutedBy) participant.mute = { all: true }
    participant.archived = person === chat.archivedBy
  }
}

/**
 * The text of a post becomes the name of its conversation, which is where hashtags are looked for.
 * Only the comments become messages. All staff of the ferry company take part, whatever the
 * location.
 */
function addPost(data: Data, id: Uuid, [when, author, text, extras = {}]: Post, start: Date): void {
  const { announcement, location, picture, reactions = [], comments = [], repliesDisabled = false } = extras
  const created_at = getTime(when, start)
  const thread = addThread(
    data,
    {
      org_id: orgIds.ferries,
      id,
      type: announcement ? 'announcement' : 'news-post',
      name: text,
      creator_id: userIds[author],
      created_at,
      media_ref: toMediaRefs(picture),
      timeline_ids: [location ? getLocationTimeline(data, location).id : timelineIds.news],
      disable_replies: repliesDisabled,
    },
    toUserIds(getStaffOf('ferries')),
  )
  addLines(data, thread, comments, start)

  // A reaction to the post itself is kept with the participant, where countReactions finds it, and
  // not in messageReactions. Whoever reacted must also count as a viewer.
  for (const [person, tag] of reactions) {
    getSeat(thread, userIds[person]).participant.participant_reaction_tag = tag
    thread.viewerIds.add(userIds[person])
  }
  // For an ordinary post `announcement` is undefined, so everybody has read it. With 'unread' only
  // the author has, and the count is raised for each of the others.
  for (const [userId, participant] of thread.participants) {
    participant.participant_read = announcement !== 'unread' || userId === userIds[author]
    if (participant.participant_read) participant.participant_read_at = created_at
    else raiseCount(data, participant, 'announcement')
  }
}

function addLines(data: Data, thread: Thread, lines: Line[], start: Date): void {
  for (const [when, author, body, { edited = false, reactions = {}, translations, repliesTo, picture } = {}] of lines) {
    // The thread is already in `data.threads`, so the second message of the third thread gets 3 *
    // 1000 + 1 = 3001. The numbers stay unique while a thread has at most 1000 messages and gets
    // its lines before the next thread is added.
    const number = data.threads.size * 1000 + thread.messages.length
    const id = fixedId('message', number)
    const tags = Object.entries(reactions).map(([person, tag]) => [userIds[person as Person], tag] as const)
    // No entry is made without reactions, since toMessage takes a missing entry to mean that the
    // message can go out as it is.
    if (tags.length > 0) thread.messageReactions.set(id, new Map(tags))
    // The quote is looked up before the message is pushed, so `repliesTo` counts back from the
    // line before: 1 is the previous message, 2 the one before that. Left out, it gives no quote.
    addMessage(thread, {
      id,
      client_id: fixedId('client', number),
      author_id: userIds[author],
      message_time: getTime(when, start),
      body,
      edited,
      ...(translations && { body_translations: translations }),
      media_ref: toMediaRefs(picture)?.map(printMediaRef) ?? null,
      at_mentions: { ids: getMentionedIds(body) },
      reply_to: findQuote(thread, repliesTo ? thread.messages.at(-repliesTo)?.id : undefined),
    })
  }
}
