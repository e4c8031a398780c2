// Keeps the unread counts in step with the service.
import { onEvent } from '../core/events'
import type { State } from '../core/store'
import { withFields } from '../core/values'
import type { UserNotificationUpdate } from '../model/notifications/countUpdate'
import { getObjectTypeGroup, type NotificationObjectType } from '../model/notifications/objectTypes'
import type { UserNotification } from '../model/people/user'
import type { Uuid } from '../model/schema'
import {
  allIds,
  getBadgeCount,
  getChangedCounts,
  getCountedIds,
  type NotificationCounts,
  withCounts,
  withoutCounts,
} from '../state/unreadCounts'

declare module '../core/events' {
  interface Events {
    'get-auth-user-notification-counts': [failures?: number]
    'notifications/clear-all-badges': []
    'rx-auth-user-notification-counts': [whenAsked: NotificationCounts, counts: UserNotification[]]
    'user-notifications-updated': [updates: readonly UserNotificationUpdate[]]
    /** The object may be `allIds`. */
    'clear-auth-user-notification-count': [orgId: Uuid, objectType: NotificationObjectType, objectId: Uuid]
  }
}

function showCounts(state: State, userNotifications: NotificationCounts) {
  return { state: withFields(state, { userNotifications }), setAppIconBadgeNumber: getBadgeCount(userNotifications) }
}

onEvent('get-auth-user-notification-counts', ({ state }, failures = 0) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  return {
    api: {
      operation: 'get-auth-user-notification-counts',
      params: { userId },
      ok: ['rx-auth-user-notification-counts', state.userNotifications],
      fail: ['retry-after-failure', ['get-auth-user-notification-counts'], failures],
      latestOnly: true,
    },
  }
})

// Counts may have changed live while the reply was on its way. Those changes are newer, so they win over the reply.
onEvent('rx-auth-user-notification-counts', ({ state }, whenAsked, counts) => {
  const changed = getChangedCounts(whenAsked, state.userNotifications)
  return showCounts(state, withCounts({}, [...counts, ...changed]))
})

onEvent('user-notifications-updated', ({ state }, updates) => {
  const counts = updates.map(({ notification_user_id: user_id, ...count }) => ({
    ...count,
    user_id,
    notification_count: count.notification_count ?? 0,
  }))
  return showCounts(state, withCounts(state.userNotifications, counts))
})

onEvent('clear-auth-user-notification-count', ({ state }, orgId, objectType, objectId) => {
  const { authUser, registeredDeviceToken: deviceToken } = state.user
  if (!authUser) return undefined
  const clearedTypes = objectType === 'group' ? [] : getObjectTypeGroup(objectType)
  const objectIds = objectId === allIds ? getCountedIds(state.userNotifications, orgId, clearedTypes) : [objectId]
  const userNotifications = objectIds.reduce(
    (counts, id) => withoutCounts(counts, orgId, clearedTypes, id),
    state.userNotifications,
  )
  return [
    showCounts(state, userNotifications),
    objectIds.map((id) => ({
      api: {
        operation: 'clear-auth-user-notification-count',
        params: { userId: authUser.id, orgId, objectType, objectId: id, deviceToken },
        fail: 'ignore',
      },
    })),
  ]
})

// The counts are not changed here: the service sends the new ones on the live stream.
onEvent('notifications/clear-all-badges', ({ state }) => {
  const userId = state.user.authUser?.id
  if (userId === undefined) return undefined
  return {
    api: {
      operation: 'clear-all-user-notifications',
      params: { userId },
      ok: ['warn', { level: 'info', message: 'Badges cleared' }],
      fail: ['warn', { level: 'warning', message: 'Something went wrong. Try again later.' }],
    },
  }
})
