// Marking entries read or unread, and muting what they are about. A row changes once the service has answered.
import { onEvent } from '../../core/events'
import type { SingleActivityResponse } from '../../model/api/activity'
import type { Uuid } from '../../model/schema'
import { isFailure } from '../../state/org/activity'
import { withFailuresMarked } from '../../state/org/failures'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

type OfEntry = [orgId: Uuid, notificationId: Uuid]

declare module '../../core/events' {
  interface Events {
    'notifications/mark-user-notification-as-read': OfEntry
    'notifications/mark-user-notification-as-unread': OfEntry
    'notifications/mark-send-failure-as-read': OfEntry
    'notifications/mark-send-failure-as-unread': OfEntry
    'notifications/mark-all-user-notifications-as-read': [orgId: Uuid]
    'notifications/mute-user-notification': OfEntry
    'notifications/unmute-user-notification': OfEntry
    'notifications/rx-muted-user-notification': [orgId: Uuid, reply: SingleActivityResponse]
  }
}

for (const mark of ['read', 'unread'] as const) {
  onEvent(`notifications/mark-user-notification-as-${mark}`, ({ state }, orgId, id) => {
    const userId = state.user.authUser?.id
    if (userId === undefined) return undefined
    return {
      api: {
        operation: `mark-auth-org-user-activity-notifications-as-${mark}`,
        params: { orgId, userId, notificationIds: [id] },
        ok: ['notifications/rx-user-notifications', orgId, { stream: true }],
      },
    }
  })

  onEvent(`notifications/mark-send-failure-as-${mark}`, ({ state }, orgId, id) => ({
    state: updateOrgState(state, orgId, (org) => withFailuresMarked(org, (other) => other === id, mark === 'read')),
  }))
}

// The service marks up to the newest entry shown, so that one which is still on its way here stays unread.
onEvent('notifications/mark-all-user-notifications-as-read', ({ state }, orgId) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  const newest = findOrgState(state, orgId)?.userNotificationsView.windowList.showing.find(
    ({ item }) => !isFailure(item),
  )
  return {
    state: updateOrgState(state, orgId, (org) => withFailuresMarked(org, () => true, true)),
    api: {
      operation: 'mark-all-auth-org-user-activity-notifications-as-read',
      params: { orgId, userId, before: newest?.id ?? null },
      ok: ['notifications/rx-user-notifications', orgId, { stream: true }],
    },
  }
})

for (const action of ['mute', 'unmute'] as const) {
  onEvent(`notifications/${action}-user-notification`, ({ state }, orgId, notificationId) => {
    const userId = state.user.authUser?.id
    if (userId === undefined) return undefined
    return {
      api: {
        operation: `${action}-auth-org-user-activity-notification`,
        params: { orgId, userId, notificationId },
        ok: ['notifications/rx-muted-user-notification', orgId],
      },
    }
  })
}

// The mute is the conversation's, so its row in the list of conversations and its bell follow too.
onEvent('notifications/rx-muted-user-notification', (_, orgId, reply) => {
  if (!('notification' in reply)) return undefined
  const { notification, 'conversation-participant': participant } = reply
  return {
    dispatchAll: [
      ['notifications/rx-user-notifications', orgId, { stream: true }, { 'notification/values': [notification] }],
      ['rx-conversation-participant', orgId, notification.conversation_id, participant],
    ],
  }
})
