// Tells the participants of a conversation what has happened in it, with each one's counts, activity and mutes.
import type { UserNotificationUpdate } from '../src/model/notifications/countUpdate'
import type { StreamMessage, StreamPayload } from '../src/model/streamMessage'
import { addEntry, isMeantFor, type Notice, recount } from './activity'
import { type Data, findOrgUser, type Seat, type Thread, takeTime } from './data'
import type { OrgCall } from './routing'
import { getFeedTags, getFollowedTimelines, getTimelineParticipant, isInAudience } from './timelines'
import { toBundle, toFeedPost } from './views'

export interface Happening {
  /** The mute toggle that silences it. Without one it is silent for everybody. */
  toggle?: string
  notice?: Notice | undefined
  /** Called for everybody in the audience but the caller. */
  raiseCounts?(seat: Seat): UserNotificationUpdate[]
  /** Who hears of it; without this, every participant. */
  seats?: Seat[]
}

type Body = StreamPayload<'conversation-reactions'>

export function getAllSeats(thread: Thread): Seat[] {
  return [...thread.participants.values()].map((participant) => ({ thread, participant }))
}

function isMuted(data: Data, seat: Seat, toggle: string): boolean {
  const { org_id, participant_id, mute } = seat.participant
  // Announcements are meant to get through whatever people have muted.
  if (toggle === 'announcement') return false
  const everywhere = findOrgUser(data, org_id, participant_id)?.mute
  if (mute?.all || mute?.[toggle] || everywhere?.[toggle === 'vote' ? 'poll' : toggle]) return true
  const ofTimelines = getFollowedTimelines(data, seat).map(
    (timeline) => getTimelineParticipant(data, participant_id, timeline).mute,
  )
  return ofTimelines.length > 0 && ofTimelines.every((preferences) => preferences?.all || preferences?.[toggle])
}

/** The caller hears of it too. */
export function broadcast(
  { data, me, orgUser, send, hasListener }: OrgCall,
  thread: Thread,
  { toggle, notice, raiseCounts, seats = getAllSeats(thread) }: Happening,
  toFrame: (body: Body, seat: Seat) => StreamMessage,
): void {
  for (const seat of seats) {
    const userId = seat.participant.participant_id
    const isInFeed = isInAudience(data, seat)
    const entries =
      notice && isMeantFor(notice, userId) ? [addEntry(data, seat.participant, notice, takeTime(data))] : []
    const counts = [...((isInFeed && userId !== me && raiseCounts?.(seat)) || []), ...recount(data, entries)]
    if (!hasListener(userId)) continue
    const body: Body = {
      notification_user_id: userId,
      muted: !toggle || !isInFeed || isMuted(data, seat, toggle),
      'user-notifications-updated': counts.length > 0 ? counts : null,
      ...(entries.length > 0 && { 'user-activity-notifications-updated': entries }),
      'feed-post': toFeedPost(data, seat),
      'feed-tags': isInFeed ? getFeedTags(thread) : [],
      'conversation-and-related': toBundle(seat),
      'author-org-user': orgUser,
    }
    send(userId, toFrame(body, seat))
  }
}

export function announceCreation(call: OrgCall, thread: Thread, happening?: Happening): void {
  const toggle = thread.conversation.type === 'poll' ? 'poll' : 'message'
  broadcast(call, thread, { toggle, ...happening }, (body) => ['conversation-created', body])
}

/** The stream has no frame for a change: clients take the new record from a silent "conversation-created". */
export function announceChange(call: OrgCall, thread: Thread, seats = getAllSeats(thread)): void {
  broadcast(call, thread, { seats }, (body) => ['conversation-created', body])
}
