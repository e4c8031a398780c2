// Everything the stand-in knows. Handlers change it in place.
import type { AdminJob } from '../src/model/admin/job'
import type { ConversationAddressee } from '../src/model/conversations/addressee'
import type { Conversation, ConversationWithRelated } from '../src/model/conversations/conversation'
import type { ConversationMessage } from '../src/model/conversations/message'
import type { ConversationParticipant } from '../src/model/conversations/participant'
import type { Timeline, TimelineParticipant } from '../src/model/feeds/timeline'
import type { ListedUpload } from '../src/model/files/fileUpload'
import type { Gif } from '../src/model/files/gifs'
import type { Group } from '../src/model/groups/group'
import type { OrgUserActivityEntry } from '../src/model/notifications/activity'
import type { Invite } from '../src/model/onboarding/invite'
import type { Org } from '../src/model/people/org'
import type { OrgUser } from '../src/model/people/orgUser'
import type { AuthToken, UserNotification } from '../src/model/people/user'
import type { Uuid } from '../src/model/schema'
import { refuse } from './http'

/** Found by the addresses, numbers and staff ids of its org users. */
export interface Account {
  id: Uuid
  password: string
  deviceTokens: Set<string>
}

/** One sign-in of an account. */
export interface Login {
  account: Account
  authToken: AuthToken
}

export interface GroupNode {
  group: Group
  parentId: Uuid | undefined
  /** Those who are in this group itself, and not only in one below it. */
  userIds: Uuid[]
  /** Those of them who approve shift swaps. */
  managerIds: Uuid[]
}

/** A chat or a news post, with all that belongs to it. */
export interface Thread {
  conversation: Conversation & { created_at: Date }
  pollOrSwap: Omit<ConversationWithRelated, 'conversation' | 'conversation_participant'>
  /** Of a group conversation. Its participants follow from them. */
  addressees: ConversationAddressee[]
  participants: Map<Uuid, ConversationParticipant>
  /** Oldest first. Deleted ones stay, for a client may still page from one or send it again. */
  messages: ConversationMessage[]
  /** By message, then by who reacted. A reaction to the conversation itself stands in the participant's row. */
  messageReactions: Map<Uuid, Map<Uuid, string>>
  viewerIds: Set<Uuid>
}

export interface StoredFile {
  type: string
  content: string | Buffer
}

/** What the service would have sent by e-mail or SMS. */
export interface Mail {
  to: string
  text: string
  /** A path on this server. */
  link?: string
}

/** One run of a bulk action, with why it failed or the file that it made. */
export interface Job {
  record: AdminJob
  error?: string
  csv?: string | undefined
}

export interface Invitation {
  invite: Invite
  /** The sign-ins behind the links that were sent for it. */
  logins: Login[]
}

export interface Data {
  accounts: Account[]
  loginsByToken: Map<string, Login>
  orgs: Org[]
  orgUsers: OrgUser[]
  groups: GroupNode[]
  timelines: Timeline[]
  /** Only of those who have changed what they mute. */
  timelineParticipants: TimelineParticipant[]
  threads: Map<Uuid, Thread>
  /** By user, type and object. */
  counts: Map<string, UserNotification>
  activity: OrgUserActivityEntry[]
  /** By the path at which they are served. */
  files: Map<string, StoredFile>
  uploads: ListedUpload[]
  gifs: Gif[]
  jobs: Job[]
  invitations: Invitation[]
  lastTime: number
}

/** Never the same time twice: lists are paged by time, and of two equal ones a page's edge would skip the second. */
export function takeTime(data: Data): Date {
  data.lastTime = Math.max(Date.now(), data.lastTime + 1)
  return new Date(data.lastTime)
}

const orgUserIndexes = new WeakMap<OrgUser[], Map<string, OrgUser>>()

/** By an index, since this is asked for each participant. People are added, but never removed. */
export function findOrgUser({ orgUsers }: Data, orgId: Uuid, userId: Uuid): OrgUser | undefined {
  let index = orgUserIndexes.get(orgUsers)
  if (index?.size !== orgUsers.length) {
    index = new Map(orgUsers.map((orgUser) => [`${orgUser.org_id} ${orgUser.user_id}`, orgUser]))
    orgUserIndexes.set(orgUsers, index)
  }
  return index.get(`${orgId} ${userId}`)
}

export function getOrgUser(data: Data, orgId: Uuid, userId: Uuid | undefined): OrgUser {
  return findOrgUser(data, orgId, userId ?? '') ?? refuse(404, 'No such user')
}

/** Whoever has left or was redacted is neither counted nor found by a search, but stays among their groups' members. */
export function isActive(orgUser: OrgUser): boolean {
  return orgUser.active !== false && !orgUser.redacted
}

export function getActiveOrgUsers(data: Data, orgId: Uuid): OrgUser[] {
  return data.orgUsers.filter((orgUser) => orgUser.org_id === orgId && isActive(orgUser))
}

/** A conversation as one of its participants takes part in it. */
export interface Seat {
  thread: Thread
  participant: ConversationParticipant
}

export function getSeat(thread: Thread, userId: Uuid): Seat {
  return {
    thread,
    participant: thread.participants.get(userId) ?? refuse(403, 'Not a participant of this conversation'),
  }
}

/** The conversations of an org in which a user takes part, each with that user's participant record. */
export function getSeats(data: Data, { org_id, user_id }: OrgUser): Seat[] {
  return [...data.threads.values()].flatMap((thread) => {
    const participant = thread.participants.get(user_id)
    return participant?.org_id === org_id ? [{ thread, participant }] : []
  })
}
