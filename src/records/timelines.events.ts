// Keeps the timelines that the service sends, with their owners and the signed-in user's settings for them.
import { Dict } from '../core/dict'
import { type Inputs, type Outcome, onEvent } from '../core/events'
import type { State } from '../core/store'
import { keepIfEqual } from '../core/values'
import type { OwnerType, Timeline, TimelineParticipant } from '../model/feeds/timeline'
import type { Uuid } from '../model/schema'
import { type AskedAt, isOvertaken, withCached } from '../state/cache'
import { getOwnerTagKey } from '../state/org/feeds'
import { findOrgState, updateOrgState } from '../state/org/orgState'

declare module '../core/events' {
  interface Events {
    'newsfeed/get-user-feed-timelines': [orgId: Uuid, failures?: number]
    'newsfeed/rx-user-feed-timelines': [orgId: Uuid, reply: { timelines: Timeline[] }]
    'rx-find-timelines': [orgId: Uuid, reply: { timelines: Timeline[] }]
    'rx-find-timeline': [orgId: Uuid, reply: { timeline: Timeline }]
    'rx-find-timeline-participant': [orgId: Uuid, asked: AskedAt, participant: TimelineParticipant]
  }
}

function storeTimelines({ state, now }: Inputs, orgId: Uuid, received: Timeline[]): Outcome {
  const org = findOrgState(state, orgId)
  if (!org) return undefined
  const timelines = withCached(org.timelines, received, ({ id }) => id, now)
  const known = [...timelines.values()].map(({ record }) => record)
  const index = Dict.from(known.map((timeline) => [getOwnerTagKey(timeline), timeline.id]))
  const getOwnerIds = (type: OwnerType) =>
    known.flatMap(({ owner_type, owner_id }) => (owner_type === type ? owner_id : []))
  return {
    state: updateOrgState(state, orgId, () => ({
      timelines,
      timelinesIndexByOwnerTag: keepIfEqual(org.timelinesIndexByOwnerTag, index),
    })),
    fetchStale: {
      orgId,
      groups: getOwnerIds('group'),
      orgUsers: getOwnerIds('user'),
    },
  }
}

onEvent('rx-find-timelines', (inputs, orgId, { timelines }) => storeTimelines(inputs, orgId, timelines))

onEvent('rx-find-timeline', (inputs, orgId, { timeline }) => storeTimelines(inputs, orgId, [timeline]))

onEvent('newsfeed/get-user-feed-timelines', (_, orgId, failures = 0) => ({
  api: {
    operation: 'get-user-newsfeed-timelines',
    params: { orgId },
    ok: ['newsfeed/rx-user-feed-timelines', orgId],
    fail: ['retry-after-failure', ['newsfeed/get-user-feed-timelines', orgId], failures],
  },
}))

onEvent('newsfeed/rx-user-feed-timelines', ({ state }, orgId, reply) => ({
  state: updateOrgState(state, orgId, (org) => ({
    newsfeedTimelines: keepIfEqual(org.newsfeedTimelines, new Set(reply.timelines.map(({ id }) => id))),
  })),
  dispatch: ['rx-find-timelines', orgId, reply],
}))

/** `asOf` is the time at which the settings were the newest. */
export function withTimelineParticipant(
  state: State,
  orgId: Uuid,
  participant: TimelineParticipant,
  asOf: Date,
): State {
  return updateOrgState(state, orgId, (org) => ({
    timelineParticipants: withCached(org.timelineParticipants, [participant], ({ timeline_id }) => timeline_id, asOf),
  }))
}

// The user may have changed the settings while the request was on its way.
onEvent('rx-find-timeline-participant', ({ state, now }, orgId, asked, participant) => {
  const known = findOrgState(state, orgId)?.timelineParticipants.get(participant.timeline_id)
  return !isOvertaken(known, asked, now) && { state: withTimelineParticipant(state, orgId, participant, asked.time) }
})
