// Opening activity entries, and marking them here and on another device.
import type { OrgUserActivityEntry } from '../../../src/model/notifications/activity'
import type { Uuid } from '../../../src/model/schema'
import { annId, orgId, type Part, pickFavourite, type World } from './world'

export function activity({ send, ledger, data, callAs, network, reader }: World): Part {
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
      // This mutes the conversation. A change of the chat's own settings that is on its way might undo that.
      'Ann mutes or unmutes an activity entry': async (pick) => {
        const entry = findEntry(pick)
        if (!entry || !network.isIdle) return
        const { notification_timeuuid: id, conversation_id: about, muted } = entry
        const isMuted = () => data.threads.get(about)?.participants.get(annId)?.mute?.all ?? false
        ledger.choose(`mute of ${about}`, isMuted, !muted)
        send(`notifications/${muted ? 'unmute' : 'mute'}-user-notification`, orgId, id)
        for (const request of network.requests.splice(0)) await request.arrive()
      },
      'Ann marks all activity as read': () => {
        const [newest] = reader.turnTo('activity')
        if (!newest) return
        // The older ones too, whether they are on screen or not.
        const isMeant = (entry: OrgUserActivityEntry) =>
          entry.org_id === orgId && entry.user_id === annId && entry.notification_time <= newest.notification_time
        for (const { notification_timeuuid: id } of data.activity.filter(isMeant)) choose(id, true)
        send('notifications/mark-all-user-notifications-as-read', orgId)
      },
    },
  }
}
