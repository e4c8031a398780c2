// What follows when a conversation gains or loses people, is changed, or is retired.
import { randomUUID } from 'node:crypto'
import { isGroupConversation, isTimelineAddressed } from '../src/model/conversations/kinds'
import { isConversationAdmin } from '../src/model/permissions/check'
import { describeConversation, removeActivity, rewriteActivity } from './activity'
import { getRoles } from './addressees'
import { announceChange, announceCreation, getAllSeats } from './broadcast'
import { clearCounts } from './counts'
import { type Data, getActiveOrgUsers, type Seat, type Thread, takeTime } from './data'
import { refuse } from './http'
import type { ConversationCall, OrgCall } from './routing'
import { newParticipant } from './threads'
import { toFeedPost } from './views'

/**
 * Refuses by throwing, so a caller may treat every line after the call as run for an admin. In
 * `retire` it stands before the check for an earlier retirement, so someone who is no admin gets
 * the 403 even when nothing is left to do.
 */
export function requireAdmin({ thread, participant, orgUser }: ConversationCall): void {
  if (!isConversationAdmin(thread.conversation, participant, orgUser)) refuse(403, 'Not an admin of this conversation')
}

/** Seats the people whom the addressees reach, and no others. Tells nobody. */
export function seatAddressees(data: Data, thread: Thread): { joined: Seat[]; left: Seat[] } {
  const { conversation, participants } = thread
  const roles = getRoles(data, conversation.org_id, thread.addressees)
  // Taken before anyone is added, so it compares the old participants with the new roles. With
  // participants A and B and roles for B and C, A leaves, B stays with a fresh role, and C joins.
  const left = getAllSeats(thread).filter(({ participant }) => !roles.has(participant.participant_id))
  // Only the map loses the record. The seat in `left` still holds it, and `takeAway` later reads
  // the ids from there.
  for (const { participant } of left) participants.delete(participant.participant_id)
  const joined: Seat[] = []
  for (const [userId, role] of roles) {
    // Whoever stays keeps their existing record, and with it fields such as `archived`. Only
    // `participant_data` is replaced, and as a whole.
    const participant = participants.get(userId) ?? newParticipant(conversation, userId)
    participant.participant_data = { role }
    // Has to come before the `set` below, after which everybody would count as present and
    // `joined` would stay empty.
    if (!participants.has(userId)) joined.push({ thread, participant })
    participants.set(userId, participant)
  }
  return { joined, left }
}

/** To be called after a change to a conversation's addressees, to a group's members, or to an org's people. */
export function refreshParticipants(call: OrgCall, thread: Thread): void {
  const { conversation, participants } = thread
  // Here people are only added: a participant who is no longer active keeps their record, and this
  // branch announces nothing. A conversation that fits neither branch is left as it is.
  if (isTimelineAddressed(conversation)) {
    for (const { user_id } of getActiveOrgUsers(call.data, conversation.org_id)) {
      if (!participants.has(user_id)) participants.set(user_id, newParticipant(conversation, user_id))
    }
  } else if (isGroupConversation(conversation) && !conversation.deleted_at) {
    // The change to the participants is complete before anybody is told. A retired group
    // conversation is skipped, so its participants stay as they were at its retirement.
    const { joined, left } = seatAddressees(call.data, thread)
    announceCreation(call, thread, { seats: joined })
    for (const seat of left) takeAway(call, seat)
  }
}

/**
 * Entries are matched by conversation alone, so the activity of every user who has one about it is
 * rewritten, and not just that of the caller. The description is taken from the thread as it
 * stands, so change the conversation first and call this afterwards.
 */
export function publishChange(call: OrgCall, thread: Thread): void {
  rewriteActivity(call, (entry) => entry.conversation_id === thread.conversation.id, describeConversation(thread))
  announceChange(call, thread)
}

/** Takes the conversation out of one person's lists, with its counts and its activity. */
function takeAway(call: OrgCall, seat: Seat, { keepInArchive = false } = {}): void {
  // Reads only the seat, so it works for somebody who is already gone from the thread. The counts
  // are cleared while the message is being built, and the message carries the resulting zeros.
  // They are matched by object id, so a count kept for another object stays.
  const { org_id, conversation_id: id, participant_id: userId } = seat.participant
  removeActivity(call, (entry) => entry.conversation_id === id && entry.user_id === userId)
  call.send(userId, [
    'conversation-deleted',
    {
      notification_user_id: userId,
      muted: true,
      'user-notifications-updated': clearCounts(call.data, userId, ({ object_id }) => object_id === id),
      org_id,
      'deleted-conversation-id': id,
      ...(keepInArchive && { 'feed-post': toFeedPost(call.data, seat) }),
    },
  ])
}

/** A retired chat stays readable in everybody's archive. A retired post leaves the feeds. */
export function retire(call: ConversationCall): void {
  const { data, thread, me } = call
  const { conversation } = thread
  if (conversation.type === 'private') refuse(400, 'A private conversation cannot be retired')
  requireAdmin(call)
  // A second retirement keeps the first time and the first person, and sends nothing again.
  if (conversation.deleted_at) return
  Object.assign(conversation, { deleted_at: takeTime(data), deleted_at_timeuuid: randomUUID(), deleted_by_user_id: me })
  for (const seat of getAllSeats(thread)) {
    // Set before `takeAway`, which hands this same seat to `toFeedPost` when the post is to stay
    // in the archive.
    seat.participant.archived = true
    takeAway(call, seat, { keepInArchive: !isTimelineAddressed(conversation) })
  }
}

/**
 * Undoes the fields that `retire` sets, but tells nobody. Everybody's `archived` flag becomes
 * false, since `retire` overwrote whatever stood there before. A conversation that is not retired
 * is left alone, with its flags.
 */
export function revive({ conversation, participants }: Thread): void {
  if (!conversation.deleted_at) return
  Object.assign(conversation, { deleted_at: null, deleted_at_timeuuid: null, deleted_by_user_id: null })
  for (const participant of participants.values()) participant.archived = false
}
