// Muting a timeline. The switch follows at once, and goes back to what the service has if the request fails.
import { type EffectsOnly, onEvent } from '../core/events'
import type { State } from '../core/store'
import { isEqual } from '../core/values'
import type { ApiFailure } from '../model/api/failure'
import { newTimelineParticipant, type Timeline, type TimelineParticipant } from '../model/feeds/timeline'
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
    'newsfeed/rx-timeline-mute': [timeline: Timeline, sent: MutePreferences, reply: TimelineParticipant]
    'newsfeed/rx-fail-timeline-mute': [timeline: Timeline, failure: ApiFailure]
  }
}

function withUnconfirmed(state: State, { org_id, id }: Timeline, mute: MutePreferences | undefined): State {
  return updateOrgState(state, org_id, ({ unconfirmedTimelineMutes: all }) => ({
    unconfirmedTimelineMutes: all.set(id, mute),
  }))
}

function send(timeline: Timeline, known: TimelineParticipant, mute: MutePreferences): EffectsOnly {
  return {
    api: {
      operation: 'upsert-timeline-participant',
      params: { timeline, participant: { ...known, mute } },
      ok: ['newsfeed/rx-timeline-mute', timeline, mute],
      fail: ['newsfeed/rx-fail-timeline-mute', timeline],
      recheck: ['records/doubt', timeline.org_id, 'timelineParticipants', [timeline.id]],
    },
  }
}

onEvent('newsfeed/fetch-timeline-mute', (_, { org_id: orgId, id }) => ({
  fetchStale: { orgId, timelineParticipants: [id] },
}))

// Two requests could be carried out or answered in either order, so a later change waits for the earlier reply.
onEvent('newsfeed/toggle-timeline-mute', ({ state }, timeline, toggle) => {
  const { org_id, id: timeline_id } = timeline
  const [org, userId] = [findOrgState(state, org_id), state.user.authUser?.id]
  if (!org || userId === undefined) return undefined
  const stored = findRecord(org.timelineParticipants, timeline_id)
  const known = stored ?? newTimelineParticipant(timeline, userId)
  const earlier = org.unconfirmedTimelineMutes.get(timeline_id)
  const shown = earlier ?? known.mute
  const mute = { ...shown, [toggle]: !shown?.[toggle] }
  return [{ state: withUnconfirmed(state, timeline, mute) }, !earlier && send(timeline, known, mute)]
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
  const participant = { mute: sent, ...reply }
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
