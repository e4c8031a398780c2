// What is new to Ann, and the badges that count it.
import { expect } from 'vitest'
import { getCounts } from '../../../service/counts'
import { getState } from '../../../src/core/store'
import type { UserNotification } from '../../../src/model/people/user'
import { annId, orgId, type Part, pickFavourite, type World } from './world'

/** Where a count of zero is kept, no badge is shown either. */
function getBadges(counts: UserNotification[]) {
  const unread = counts.filter(({ notification_count: count }) => count > 0)
  return Object.fromEntries(unread.map((one) => [`${one.object_type} ${one.object_id}`, one.notification_count]))
}

export function badges({ send, data, callAs, network, reader }: World): Part {
  let count = 0

  function findAnnouncement(pick: number) {
    const announcements = reader.turnTo('posts').filter((post) => post.conversation_type === 'announcement')
    return pickFavourite(announcements, pick)?.conversation_id
  }

  return {
    steps: {
      'Ann confirms an announcement': (pick) => {
        const id = findAnnouncement(pick)
        if (id) send('conversations/mark-as-read', orgId, id)
      },
      'Ann announces something elsewhere': () =>
        callAs('ann', 'POST', 'newsfeed/posts/create', {
          client_id: crypto.randomUUID(),
          content: { body: `announcement ${++count}` },
          timelines: [{ type: 'org' }],
          require_read_confirmation: true,
        }),
      'Ann sees a post': (pick) => {
        const id = pickFavourite(reader.turnTo('posts'), pick)?.conversation_id
        if (id) send('newsfeed/mark-post-as-seen-in-winlist', orgId, id)
      },
      'Ann clears all badges': () => send('notifications/clear-all-badges'),
    },
    upheavals: {
      'Ann confirms an announcement elsewhere': async (pick) => {
        const id = findAnnouncement(pick)
        if (id) await callAs('ann', 'PUT', `conversations/${id}/participants/${annId}/read`)
        // The live stream tells of it only by the badge, which may have been cleared before.
        network.hasUntold = true
      },
    },

    check() {
      const known = Object.values(getState().userNotifications).flatMap((byType = {}) =>
        Object.values(byType).flatMap((counts) => [...(counts?.values() ?? [])]),
      )
      const stored = getCounts(data, annId)
      expect(getBadges(known), 'badges').toEqual(getBadges(stored))
    },
  }
}
