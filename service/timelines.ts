// Timelines: which there are, who follows them, and which posts stand on them.
//
// Everybody in an org takes part in all its posts, and may open any timeline. A post comes into the feed only of those
// who follow a timeline that it was posted to.
import { randomUUID } from 'node:crypto'
import { isTimelineAddressed } from '../src/model/conversations/kinds'
import type { TimelineUberKey } from '../src/model/entities/keys'
import type { FeedTag } from '../src/model/feeds/tags'
import type { Timeline, TimelineParticipant } from '../src/model/feeds/timeline'
import { findDisplayName, normalizeName } from '../src/model/people/names'
import type { OrgUser } from '../src/model/people/orgUser'
import type { Uuid } from '../src/model/schema'
import { findMentions } from '../src/model/text/mentions'
import { type Data, findOrgUser, type Seat, type Thread } from './data'

export function newTimeline(fields: TimelineUberKey & Pick<Timeline, 'id' | 'name'>): Timeline {
  return { visibility: 'public', posting: 'public', ...fields }
}

/** Makes the timeline when it is not there yet. */
export function ensureTimeline(data: Data, key: TimelineUberKey, name = key.timeline_tag): Timeline {
  const known = data.timelines.find(
    ({ org_id, owner_id, timeline_tag }) =>
      org_id === key.org_id && owner_id === key.owner_id && timeline_tag === key.timeline_tag,
  )
  const timeline = known ?? newTimeline({ ...key, id: randomUUID(), name })
  if (!known) data.timelines.push(timeline)
  return timeline
}

/** The timeline of a person's own posts. */
export function ensureAuthoredTimeline(data: Data, author: OrgUser): Timeline {
  const key = { org_id: author.org_id, owner_type: 'user', owner_id: author.user_id, timeline_tag: 'authored' } as const
  return ensureTimeline(data, key, findDisplayName(author))
}

/** Gives a timeline to every location, and to every hashtag in a post. */
export function refreshTimelines(data: Data): void {
  for (const { org_id, id, name, flavour } of data.groups.map(({ group }) => group)) {
    if (flavour !== 'org_user__location_id') continue
    ensureTimeline(data, { org_id, owner_type: 'group', owner_id: id, timeline_tag: 'news' }, name)
  }
  for (const thread of data.threads.values()) {
    const { org_id } = thread.conversation
    for (const timeline_tag of getHashtags(thread)) {
      ensureTimeline(data, { org_id, owner_type: 'org', owner_id: org_id, timeline_tag })
    }
  }
}

function getHashtags({ conversation }: Thread): string[] {
  return isTimelineAddressed(conversation)
    ? findMentions(conversation.name ?? '', '#').map((tag) => `#${normalizeName(tag)}`)
    : []
}

export function getTaggedTimelines(data: Data, thread: Thread): Timeline[] {
  const tags = getHashtags(thread)
  return data.timelines.filter(
    ({ org_id, timeline_tag }) => org_id === thread.conversation.org_id && tags.includes(timeline_tag),
  )
}

function getAddressedTimelines(data: Data, { conversation }: Thread): Timeline[] {
  return data.timelines.filter(({ id }) => conversation.timeline_ids?.includes(id))
}

export function isOnTimeline(thread: Thread, { id, timeline_tag, owner_id }: Timeline): boolean {
  const { conversation } = thread
  if (conversation.timeline_ids?.includes(id) || getHashtags(thread).includes(timeline_tag)) return true
  return timeline_tag === 'authored' && isTimelineAddressed(conversation) && conversation.creator_id === owner_id
}

function isBelow(orgUser: OrgUser | undefined, groupId: Uuid): boolean {
  return [...(orgUser?.attrs?.['h/ancestors'] ?? [])].some(({ id }) => id === groupId)
}

export function isFollowing(
  data: Data,
  userId: Uuid,
  { org_id, owner_type, owner_id, timeline_tag }: Timeline,
): boolean {
  if (owner_type === 'group') return isBelow(findOrgUser(data, org_id, userId), owner_id)
  // Announcements come with the news of the timeline that they were posted to.
  return owner_type === 'user' ? owner_id === userId : timeline_tag !== 'announcements'
}

export function getFollowedTimelines(data: Data, { thread, participant }: Seat): Timeline[] {
  return getAddressedTimelines(data, thread).filter((timeline) =>
    isFollowing(data, participant.participant_id, timeline),
  )
}

/** Whether the conversation belongs in this participant's feeds. A chat always does. */
export function isInAudience(data: Data, seat: Seat): boolean {
  const { conversation } = seat.thread
  if (!isTimelineAddressed(conversation) || conversation.creator_id === seat.participant.participant_id) return true
  return getFollowedTimelines(data, seat).length > 0
}

export function getFeedTags({ conversation }: Thread): [FeedTag, ...FeedTag[]] {
  if (conversation.type === 'announcement') return ['news', 'announcements']
  return isTimelineAddressed(conversation) ? ['news'] : ['messages']
}

export function getTimelineParticipant(data: Data, userId: Uuid, { org_id, id }: Timeline): TimelineParticipant {
  const known = data.timelineParticipants.find((row) => row.timeline_id === id && row.participant_id === userId)
  return known ?? { org_id, timeline_id: id, participant_type: 'user', participant_id: userId, mute: {} }
}
