// Marking entries read or unread, and muting what they are about. A row changes once the service has answered.
import { type AppEvent, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { isEqual } from '../../core/values'
import type { ActivityNotificationsResponse, SingleActivityResponse } from '../../model/api/activity'
import type { Uuid } from '../../model/schema'
import { type ActivityItem, isFailure, toActivityRow } from '../../state/org/activity'
import { withFailuresMarked } from '../../state/org/failures'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import type { NotificationCounts } from '../../state/unreadCounts'
import { findList, hasLostStreamSince, updateList } from '../../state/windowList/addresses'
import { indexById, updateEntries } from '../../state/windowList/merging'
import type { Entry } from '../../state/windowList/windowList'

type OfEntry = [orgId: Uuid, notificationId: Uuid]

/** What was known when a request left. */
interface Asked {
  orgId: Uuid
  streamNumber: number
  counts: NotificationCounts
  rows: readonly Entry<ActivityItem>[]
  /** What the request makes of its rows. The reply may leave some of them out. */
  marked?: readonly Entry<ActivityItem>[]
}

declare module '../../core/events' {
  interface Events {
    'notifications/mark-user-notification-as-read': OfEntry
    'notifications/mark-user-notification-as-unread': OfEntry
    'notifications/mark-send-failure-as-read': OfEntry
    'notifications/mark-send-failure-as-unread': OfEntry
    'notifications/mark-all-user-notifications-as-read': [orgId: Uuid]
    'notifications/mute-user-notification': OfEntry
    'notifications/unmute-user-notification': OfEntry
    'notifications/rx-marked-user-notifications': [asked: Asked, reply: ActivityNotificationsResponse]
    'notifications/rx-muted-user-notification': [
      asked: Asked,
      conversationId: Uuid,
      reply: SingleActivityResponse | undefined,
    ]
  }
}

function getAsked(state: State, orgId: Uuid): Asked {
  const rows = findList(state, ['activity', orgId])?.showing ?? []
  return { orgId, streamNumber: state.windowList.streamNumber, counts: state.userNotifications, rows }
}

function getAskedToMark(state: State, orgId: Uuid, read: boolean, id?: Uuid): Asked {
  const asked = getAsked(state, orgId)
  const marked = asked.rows.flatMap((row) =>
    !isFailure(row.item) && (id === undefined || row.id === id) ? [{ ...row, item: { ...row.item, read } }] : [],
  )
  return { ...asked, marked }
}

for (const mark of ['read', 'unread'] as const) {
  onEvent(`notifications/mark-user-notification-as-${mark}`, ({ state }, orgId, id) => {
    const userId = state.user.authUser?.id
    if (userId === undefined) return undefined
    return {
      api: {
        operation: `mark-auth-org-user-activity-notifications-as-${mark}`,
        params: { orgId, userId, notificationIds: [id] },
        about: id,
        inTurn: 'marks',
        ok: ['notifications/rx-marked-user-notifications', getAskedToMark(state, orgId, mark === 'read', id)],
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
      about: orgId,
      inTurn: 'marks',
      ok: ['notifications/rx-marked-user-notifications', getAskedToMark(state, orgId, true)],
    },
  }
})

for (const action of ['mute', 'unmute'] as const) {
  onEvent(`notifications/${action}-user-notification`, ({ state }, orgId, notificationId) => {
    const userId = state.user.authUser?.id
    const asked = getAsked(state, orgId)
    const entry = asked.rows.find(({ id }) => id === notificationId)?.item
    if (userId === undefined || !entry || isFailure(entry)) return undefined
    return {
      api: {
        operation: `${action}-auth-org-user-activity-notification`,
        params: { orgId, userId, notificationId },
        about: notificationId,
        ok: ['notifications/rx-muted-user-notification', asked, entry.conversation_id],
        recheck: ['conversations/fetch-doubted', orgId, entry.conversation_id],
      },
    }
  })
}

// A reply may be late, so it brings back no row that has gone. A row that has changed meanwhile, and not to what the
// reply says, may be older or newer than the reply. Only the service can tell which.
onEvent('notifications/rx-marked-user-notifications', ({ state }, asked, reply) => {
  const { 'notification/values': values, 'notification/counts': counts } = reply
  const address = ['activity', asked.orgId] as const
  const [before, shown] = [indexById(asked.rows), indexById(getAsked(state, asked.orgId).rows)]
  const told = indexById(values.map(toActivityRow))
  const rows = [...told.values(), ...(asked.marked ?? []).filter(({ id }) => !told.has(id))]
  const isInDoubt = ({ id, item }: Entry) => shown.get(id) !== before.get(id) && !isEqual(shown.get(id)?.item, item)
  if (hasLostStreamSince(state, asked.streamNumber) || rows.some(isInDoubt)) {
    return { dispatchAll: [['winlist/mark-outdated', address], ['get-auth-user-notification-counts']] }
  }
  return [
    { state: updateList(state, address, (list) => updateEntries(list, rows)) },
    counts && { dispatch: ['notifications/rx-counts-in-reply', asked.counts, counts] },
  ]
})

// The mute is the conversation's, so its row in the list of conversations and its bell follow too.
onEvent('notifications/rx-muted-user-notification', (_, asked, conversationId, reply) => {
  // An empty reply does not say what has become of the two.
  if (!reply || !('notification' in reply)) {
    const outdated: AppEvent = ['winlist/mark-outdated', ['activity', asked.orgId]]
    return { dispatchAll: [outdated, ['conversations/fetch-doubted', asked.orgId, conversationId]] }
  }
  const { notification, 'conversation-participant': participant } = reply
  return {
    dispatchAll: [
      ['notifications/rx-marked-user-notifications', asked, { 'notification/values': [notification] }],
      ['rx-conversation-participant', asked.orgId, notification.conversation_id, participant],
    ],
  }
})
