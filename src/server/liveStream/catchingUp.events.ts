// When a frame cannot be read, lists and counts lack what it told, so they are fetched again.
import { type EffectsOnly, onEvent } from '../../core/events'
import { withBranch } from '../../core/values'
import type { PartlyRead } from '../../model/api/partlyRead'
import type { UserNotification } from '../../model/people/user'
import type { NotificationCounts } from '../../state/unreadCounts'
import { withDoubtedLists } from '../../state/windowList/addresses'
import { pausesMs } from './connection.events'

declare module '../../core/events' {
  interface Events {
    /** A frame could not be read. */
    'miss-frame': []
    'catch-up': []
    'fetch-missed-counts': [failures?: number]
    'rx-missed-counts': [whenAsked: NotificationCounts, counts: PartlyRead<UserNotification>]
  }
}

/** Time for the other frames of a burst. */
const firstPauseMs = 1000

function catchUpIn(delay: number): EffectsOnly {
  return { dispatchDebounce: { key: 'catch-up', event: ['catch-up'], delay } }
}

onEvent('miss-frame', ({ state }) => [
  { state: withBranch(state, 'hearing', { catchUp: 'due' }) },
  state.hearing.catchUp === 'none' && catchUpIn(firstPauseMs),
])

// A service that has changed the form of its records may send unreadable frames for hours. Then it is asked as often as
// where no live stream gets through. Without a connection it is not asked, because the next one brings everything anew.
onEvent('catch-up', ({ state }) => {
  const { user, hearing } = state
  if (!user.authUser || hearing.by === 'nothing' || hearing.catchUp !== 'due')
    return { state: withBranch(state, 'hearing', { catchUp: 'none' }) }
  return [
    { state: withDoubtedLists(withBranch(state, 'hearing', { catchUp: 'done' })) },
    { dispatchAll: [['conversations/mark-all-stale'], ['fetch-missed-counts']] },
    catchUpIn(pausesMs.asking),
  ]
})

/**
 * The first pause is as long as after so many failures. More unreadable frames may come while the service is in trouble, and
 * each of them would begin with short pauses again.
 */
const failuresAtStart = 5

onEvent(
  'fetch-missed-counts',
  ({ state: { user, userNotifications } }, failures = failuresAtStart) =>
    user.authUser && {
      api: {
        operation: 'get-auth-user-notification-counts',
        params: { userId: user.authUser.id },
        ok: ['rx-missed-counts', userNotifications],
        fail: ['retry-after-failure', ['fetch-missed-counts'], failures],
      },
    },
)

onEvent('rx-missed-counts', (_, whenAsked, counts) => ({
  dispatchAll: [['rx-auth-user-notification-counts', whenAsked, counts], ['conversations/fetch-shown']],
}))
