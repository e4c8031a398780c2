// Everything the stand-in knows. Handlers change it in place.
import type { Conversation, ConversationWithRelated } from '../src/model/conversations/conversation'
import type { ConversationMessage } from '../src/model/conversations/message'
import type { ConversationParticipant } from '../src/model/conversations/participant'
import type { Timeline } from '../src/model/feeds/timeline'
import type { Group } from '../src/model/groups/group'
import type { OrgUserActivityEntry } from '../src/model/notifications/activity'
import type { Org } from '../src/model/people/org'
import type { OrgUser } from '../src/model/people/orgUser'
import type { AuthToken, UserNotification } from '../src/model/people/user'
import type { Uuid } from '../src/model/schema'
import { refuse } from './http'

export interface Account {
  id: Uuid
  email: string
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
}

/** A chat or a news post, with all that belongs to it. */
export interface Thread {
  conversation: Conversation & { created_at: Date }
  pollOrSwap: Omit<ConversationWithRelated, 'conversation' | 'conversation_participant'>
  participants: Map<Uuid, ConversationParticipant>
  /** Oldest first. Deleted ones stay, for a client may still page from one or send it again. */
  messages: ConversationMessage[]
  viewerIds: Set<Uuid>
}

export interface Data {
  accounts: Account[]
  loginsByToken: Map<string, Login>
  orgs: Org[]
  orgUsers: OrgUser[]
  groups: GroupNode[]
  timelines: Timeline[]
  threads: Map<Uuid, Thread>
  counts: UserNotification[]
  activity: OrgUserActivityEntry[]
  lastTime: number
}

/** Never the same time twice: lists are paged by time, and of two equal ones a page's edge would skip the second. */
export function takeTime(data: Data): Date {
  data.lastTime = Math.max(Date.now(), data.lastTime + 1)
  return new Date(data.lastTime)
}

export function findOrgUser(data: Data, orgId: Uuid, userId: Uuid): OrgUser | undefined {
  return data.orgUsers.find((orgUser) => orgUser.org_id === orgId && orgUser.user_id === userId)
}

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

/** The conversations of an org in which a user takes part, each with that user's row. */
export function getSeats(data: Data, { org_id, user_id }: OrgUser): Seat[] {
  return [...data.threads.values()].flatMap((thread) => {
    const participant = thread.participants.get(user_id)
    return participant?.org_id === org_id ? [{ thread, participant }] : []
  })
}
