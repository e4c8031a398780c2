// The user's unread counts.
import type { DeviceSchema } from '../../model/api/account'
import { UserNotificationSchema } from '../../model/people/user'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { eachReadable } from '../replies'
import { request, tell } from '../transport'

interface CountToClear {
  userId: Uuid
  orgId: Uuid
  objectType: string
  objectId: Uuid
  deviceToken: string | null
}

export const notificationOperations = {
  'get-auth-user-notification-counts': ({ userId }: { userId: Uuid }) =>
    request('GET', path`users/${userId}/notifications`).then(eachReadable(UserNotificationSchema)),

  'clear-auth-user-notification-count': ({ userId, orgId, objectType, objectId, deviceToken }: CountToClear) =>
    tell('POST', path`users/${userId}/notifications/${orgId}/${objectType}/${objectId}`, {
      body: { 'device-token': deviceToken } satisfies Sendable<typeof DeviceSchema>,
    }),

  'clear-all-user-notifications': ({ userId }: { userId: Uuid }) =>
    tell('POST', path`users/${userId}/notifications/clear-all`, { body: {} }),
}
