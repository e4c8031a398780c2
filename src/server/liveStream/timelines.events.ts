// Asks the service to send the posts of a timeline on the live stream.
import { onEvent } from '../../core/events'
import { isUuid } from '../../core/ids'
import { log } from '../../core/log'
import { toSet, withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'
import { findTimeline } from '../../state/org/feeds'
import { findOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    'subscribe-to-timeline': [orgId: Uuid, timelineIdOrTag: string]
  }
}

// The set is kept even while no stream is open, because every new stream is sent the whole set.
onEvent('subscribe-to-timeline', ({ state }, orgId, idOrTag) => {
  const org = findOrgState(state, orgId)
  const timelineId = isUuid(idOrTag) ? idOrTag : org && findTimeline(org, orgId, idOrTag)?.id
  if (timelineId === undefined) {
    log.warn('unable to subscribe to un-fetched timeline', orgId, idOrTag)
    return undefined
  }
  const all = toSet([...state.user.timelineActivitySubscriptions, { org_id: orgId, timeline_id: timelineId }])
  return {
    state: withBranch(state, 'user', { timelineActivitySubscriptions: all }),
    sendOnStream: ['subscribe-timeline-activity', all],
  }
})
