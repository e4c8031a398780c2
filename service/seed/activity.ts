// The sample activity lists follow from the conversations: mentions, replies, comments on one's posts, and reactions.
import { isTimelineAddressed } from '../../src/model/conversations/kinds'
import {
  addEntry,
  getNoticeOfMessage,
  getNoticeOfPost,
  getNoticeOfReaction,
  isMeantFor,
  type Notice,
  recount,
} from '../activity'
import type { Data, Thread } from '../data'
import { fixedId } from './ids'
import { getTime } from './script'

export function addActivity(data: Data, start: Date): void {
  const lastRead = getTime('1d 13:00', start)
  for (const thread of data.threads.values()) {
    for (const [time, notice] of getNotices(thread)) {
      for (const [userId, participant] of thread.participants) {
        if (!isMeantFor(notice, userId)) continue
        const entry = addEntry(data, participant, notice, time)
        entry.notification_timeuuid = fixedId('activity', data.activity.length)
        entry.read = time < lastRead
        entry.has_badge = !entry.read
      }
    }
  }
  recount(data, data.activity)
}

/** The time of a reaction is kept nowhere, so each comes a little later than the one before it. */
function getNotices(thread: Thread): [Date, Notice][] {
  const { created_at, creator_id } = thread.conversation
  const after = (time: Date, steps: number) => new Date(time.getTime() + steps * 61_000)
  const notices: [Date, Notice][] = []
  if (isTimelineAddressed(thread.conversation) && creator_id)
    notices.push([created_at, getNoticeOfPost(thread, creator_id)])
  for (const message of thread.messages) {
    notices.push([message.message_time, getNoticeOfMessage(thread, message)])
    for (const [i, [userId, tag]] of [...(thread.messageReactions.get(message.id) ?? [])].entries()) {
      notices.push([after(message.message_time, i + 1), getNoticeOfReaction(thread, userId, tag, message)])
    }
  }
  for (const [i, { participant_id, participant_reaction_tag: tag }] of [...thread.participants.values()].entries()) {
    if (tag) notices.push([after(created_at, i + 1), getNoticeOfReaction(thread, participant_id, tag)])
  }
  return notices
}
