// Who is signed in, and how the connection to the service stands.
import type { State } from '../../core/store'
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Uuid } from '../../model/schema'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    initialised: () => boolean
    info: () => string | null
    login: () => State['login']
    'auth-user-id': () => Uuid | undefined
    connected: () => boolean | null
    'unreadable-orgs?': () => boolean
    'waiting-for-network?': () => boolean
    /** No live stream tells of what is new. */
    'polling?': () => boolean
    'refreshing?': () => boolean
    'should-connect?': () => boolean | null
    'wifi-only?': () => boolean
  }
}

defineSubscriptions({
  initialised: ({ state }) => state.state === 'mg-webui.db/initialised',
  info: ({ state }) => state.info,
  login: ({ state }) => state.login,
  'auth-user-id': ({ state }) => state.user.authUser?.id,
  connected: ({ state }) => state.user.connected,
  'unreadable-orgs?': ({ state }) => state.user.hasUnreadableOrgs === true,
  'waiting-for-network?': ({ state: { user, fetchBasicData: refresh } }) => {
    if (read('initialised')) return user.authUser !== null && !user.connected
    // The splash page says so once an attempt has failed, also when a link signs in somebody who is not known yet.
    return refresh.autoRetryIn !== null || (refresh.retryCount ?? 0) > 1
  },
  'polling?': ({ state: { user } }) => user.connected === true && user.isPolling === true,
  'refreshing?': ({ state }) => state.fetchBasicData.retryInProgress !== null,
  'should-connect?': ({ state }) => state.user.shouldConnect,
  'wifi-only?': ({ state }) => state.user.wifiOnly === true,
})
