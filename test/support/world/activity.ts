// Opening activity entries, and marking them here and on another device.
import type { Uuid } from '../../../src/model/schema'
import { annId, orgId, type Part, pickFavourite, type World } from './world'

export function activity({ send, ledger, data, callAs, reader }: World): Part {
  const findEntry = (pick: number) => pickFavourite(reader.turnTo('activity'), pick)
  const isMarkedRead = (id: Uuid) => data.activity.find((entry) => entry.notification_timeuuid === id)?.read
  const choose = (id: Uuid, isRead: boolean) => ledger.choose(`read mark of ${id}`, () => isMarkedRead(id), isRead)

  return {
    steps: {
      'Ann opens an activity entry': (pick) => {
        const entry = findEntry(pick)
        if (!entry) return
        if (!entry.read) choose(entry.notification_timeuuid, true)
        send('notifications/open-entry', entry)
      },
      'Ann marks an activity entry': (pick) => {
        const entry = findEntry(pick)
        if (!entry) return
        const { notification_timeuuid: id, read: isRead } = entry
        choose(id, !isRead)
        send(`notifications/mark-user-notification-as-${isRead ? 'unread' : 'read'}`, orgId, id)
      },
      'Ann marks an activity entry elsewhere': async (pick) => {
        const id = findEntry(pick)?.notification_timeuuid
        const isRead = id && isMarkedRead(id)
        if (!id || isRead === undefined) return
        const path = `org-users/${annId}/activity-notifications/${isRead ? 'unread' : 'read'}`
        await callAs('ann', 'POST', path, { 'notification-ids': [id] })
        ledger.chooseElsewhere(`read mark of ${id}`, () => isMarkedRead(id))
      },
      'Ann marks all activity as read': () => {
        const entries = reader.turnTo('activity')
        for (const { notification_timeuuid: id } of entries) choose(id, true)
        if (entries.length > 0) send('notifications/mark-all-user-notifications-as-read', orgId)
      },
    },
  }
}
