// Muting a timeline. The switch follows at once, and goes back to what the service has if the request fails.
import { type EffectsOnly, onEvent } from '../core/events'
import type { State } from '../core/store'
import { isEqual } from '../core/values'
import type { ApiFailure } from '../model/api/failure'
import type { Timeline, TimelineParticipant } from '../model/feeds/timeline'
import type { MutePreferences, timelineMuteToggles } from '../model/notifications/mute'
import type { Uuid } from '../model/schema'
import { findRecord } from '../state/cache'
import { findOrgState, updateOrgState } from '../state/org/orgState'
import { withTimelineParticipant } from './timelines.events'

declare module '../core/events' {
  interface Events {
    'newsfeed/fetch-timeline-mute': [timeline: Timeline]
    'newsfeed/toggle-timeline-mute': [timeline: Timeline, toggle: (typeof timelineMuteToggles)[number]]
    /** For when the org's news timeline has not been fetched. */
    'newsfeed/mute-org-news': []
    'newsfeed/rx-org-news-to-mute': [orgId: Uuid, reply: { timeline: Timeline }]
    'newsfeed/rx-newest-timeline-mute': [timeline: Timeline, newest: TimelineParticipant]
    'newsfeed/rx-timeline-mute': [timeline: Timeline, sent: MutePreferences, reply: TimelineParticipant]
    'newsfeed/rx-fail-timeline-mute': [timeline: Timeline, failure: ApiFailure]
  }
}

function withUnconfirmed(state: State, { org_id, id }: Timeline, mute: MutePreferences | undefined): State {
  return updateOrgState(state, org_id, ({ unconfirmedTimelineMutes: all }) => ({
    unconfirmedTimelineMutes: all.set(id, mute),
  }))
}

function send(timeline: Timeline, newest: TimelineParticipant, change: MutePreferences): EffectsOnly {
  return {
    api: {
      operation: 'upsert-timeline-participant',
      params: { timeline, participant: { ...newest, mute: { ...newest.mute, ...change } } },
      ok: ['newsfeed/rx-timeline-mute', timeline, change],
      fail: ['newsfeed/rx-fail-timeline-mute', timeline],
      recheck: ['records/doubt', timeline.org_id, 'timelineParticipants', [timeline.id]],
    },
  }
}

onEvent('newsfeed/fetch-timeline-mute', (_, { org_id: orgId, id }) => ({
  fetchStale: { orgId, timelineParticipants: [id] },
}))

// A request holds all the settings of a timeline, so the change is put on those that have just come. Two requests could be
// carried out or answered in either order, so a later change waits for the earlier reply.
onEvent('newsfeed/toggle-timeline-mute', ({ state }, timeline, toggle) => {
  const [org, userId] = [findOrgState(state, timeline.org_id), state.user.authUser?.id]
  if (!org || userId === undefined) return undefined
  const earlier = org.unconfirmedTimelineMutes.get(timeline.id)
  const shown = { ...findRecord(org.timelineParticipants, timeline.id)?.mute, ...earlier }
  return [
    { state: withUnconfirmed(state, timeline, { ...earlier, [toggle]: !shown[toggle] }) },
    !earlier && {
      api: {
        operation: 'find-timeline-participant',
        params: { timeline, userId },
        ok: ['newsfeed/rx-newest-timeline-mute', timeline],
        fail: ['newsfeed/rx-fail-timeline-mute', timeline],
      },
    },
  ]
})

onEvent('newsfeed/rx-newest-timeline-mute', ({ state }, timeline, newest) => {
  const change = findOrgState(state, timeline.org_id)?.unconfirmedTimelineMutes.get(timeline.id)
  return change && send(timeline, newest, change)
})

onEvent(
  'newsfeed/mute-org-news',
  ({ state: { selectedOrgId: orgId } }) =>
    orgId !== null && {
      api: {
        operation: 'find-org-timeline',
        params: { orgId, timelineIdOrTag: 'news' },
        ok: ['newsfeed/rx-org-news-to-mute', orgId],
        // A second tap before the reply would take the mute back.
        latestOnly: true,
      },
    },
)

onEvent('newsfeed/rx-org-news-to-mute', (_, orgId, reply) => ({
  dispatchAll: [
    ['rx-find-timeline', orgId, reply],
    ['newsfeed/toggle-timeline-mute', reply.timeline, 'all'],
  ],
}))

onEvent('newsfeed/rx-timeline-mute', (inputs, timeline, sent, reply) => {
  const participant = { ...reply, mute: { ...sent, ...reply.mute } }
  const state = withTimelineParticipant(inputs, timeline.org_id, participant)
  const wanted = findOrgState(state, timeline.org_id)?.unconfirmedTimelineMutes.get(timeline.id)
  return wanted && !isEqual(wanted, sent)
    ? [{ state }, send(timeline, participant, wanted)]
    : { state: withUnconfirmed(state, timeline, undefined) }
})

onEvent('newsfeed/rx-fail-timeline-mute', ({ state }, timeline, failure) => ({
  state: withUnconfirmed(state, timeline, undefined),
  dispatch: ['report-api-failure', failure],
}))
