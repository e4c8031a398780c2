// Who else is typing in a conversation. Their client reports every key; the notice goes when the reports stop.
import { onEvent } from '../../core/events'
import { isWithin } from '../../model/dates'
import type { Uuid } from '../../model/schema'
import type { ConversationActivity } from '../../model/streamMessage'
import { type OrgState, updateOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    'rx-conversation-activity': [activity: ConversationActivity]
    'filter-current-conversation-activities': [orgId: Uuid, conversationId: Uuid]
  }
}

const typingShownMs = 6000
/** Less than `typingShownMs`, so that the check which a report schedules does remove that report. */
const typingFreshMs = 5000

function filterActivities(
  org: OrgState,
  conversationId: Uuid,
  keep: (activity: ConversationActivity) => boolean,
): OrgState {
  const all = org.conversationActivityNotifications
  const activities = all.get(conversationId) ?? []
  return activities.every(keep)
    ? org
    : { ...org, conversationActivityNotifications: all.set(conversationId, activities.filter(keep)) }
}

export function withoutTyping(org: OrgState, conversationId: Uuid, userIds: readonly Uuid[]): OrgState {
  return filterActivities(org, conversationId, ({ active_user_id }) => !userIds.includes(active_user_id))
}

// Timed by our own clock, since the service's may differ from it.
onEvent('rx-conversation-activity', ({ state, now }, activity) => {
  const { org_id: orgId, conversation_id: conversationId, active_user_id: userId } = activity
  return {
    state: updateOrgState(state, orgId, (org) => {
      const all = withoutTyping(org, conversationId, [userId]).conversationActivityNotifications
      return {
        conversationActivityNotifications: all.set(conversationId, [
          { ...activity, activity_time: now },
          ...(all.get(conversationId) ?? []),
        ]),
      }
    }),
    dispatchLater: { event: ['filter-current-conversation-activities', orgId, conversationId], delay: typingShownMs },
    fetchStale: { orgId, orgUsers: [userId] },
  }
})

onEvent('filter-current-conversation-activities', ({ state, now }, orgId, conversationId) => ({
  state: updateOrgState(state, orgId, (org) =>
    filterActivities(org, conversationId, ({ activity_time = now }) => isWithin(typingFreshMs, activity_time, now)),
  ),
}))
