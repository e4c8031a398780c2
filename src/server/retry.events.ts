// Asks again, after ever longer pauses, for something that screens wait for and that nobody else would ask for again.
import { onEvent } from '../core/events'
import { type ApiFailure, getRetryDelayMs, isRefusal } from '../model/api/failure'
import type { Uuid } from '../model/schema'
import type { CountTarget } from '../records/unreadCounts.events'
import type { ClearedCount } from '../state/unreadCounts'
import type { FailedFetch } from './freshness.effects'

/** Each of these events takes the number of failures so far as one more argument. */
type Repeatable =
  | ['get-auth-user-notification-counts']
  | ['get-all-auth-user-groups', orgId: Uuid]
  | ['newsfeed/get-user-feed-timelines', orgId: Uuid]
  | ['conversations/fetch-doubted', orgId: Uuid, conversationId: Uuid]
  | ['conversations/check-read', orgId: Uuid, conversationIds: Uuid[]]
  | ['notifications/clear-count-again', target: CountTarget, cleared: readonly ClearedCount[]]
  | ['retry-fetch-stale', FailedFetch]
  | ['fetch-missed-counts']

declare module '../core/events' {
  interface Events {
    /** For a call's `fail`. `ask` is the event that made the call. */
    'retry-after-failure': [ask: Repeatable, earlierFailures: number, failure: ApiFailure]
    'retry-now': [userId: Uuid | undefined, ask: Repeatable, failures: number]
  }
}

// Only the first failure shows a notice. A refusal would only be repeated.
onEvent('retry-after-failure', (inputs, ask, earlierFailures, failure) => {
  const failures = earlierFailures + 1
  const userId = inputs.state.user.authUser?.id
  return [
    failures === 1 && { dispatch: ['report-api-failure', failure] },
    !isRefusal(failure) && {
      // Others may have asked the same in vain. With a pause for each of them, a service in trouble would be asked ever more.
      dispatchDebounce: {
        key: JSON.stringify(ask),
        event: ['retry-now', userId, ask, failures],
        delay: getRetryDelayMs(failures, failure, inputs),
      },
    },
  ]
})

onEvent(
  'retry-now',
  ({ state }, userId, ask, failures) => userId === state.user.authUser?.id && { dispatch: [...ask, failures] },
)
