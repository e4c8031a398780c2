// What every screen may ask about the app: its notices, the sign-in, the versions and the open screens.
import type { State } from '../core/store'
import { defineSubscriptions, read } from '../core/subscriptions'
import type { AuthToken } from '../model/people/user'
import type { Uuid } from '../model/schema'
import {
  isBelowMinimum,
  isResumptionUpgradeNeeded,
  isStartupUpgradeNeeded,
  isUpgradeSkippable,
} from '../model/versions'
import type { Notice, Warning } from '../state/notices'
import type { ViewEntry } from '../state/viewStack'

declare module '../core/subscriptions' {
  interface Subscriptions {
    initialised: () => boolean
    'left-burger-menu': () => State['leftBurgerMenu']
    notifications: () => Notice[] | null
    warnings: () => Warning[] | null
    'warnings+errors-only': () => Warning[]
    info: () => string | null

    'fetch-basic-data': () => State['fetchBasicData']
    login: () => State['login']
    user: () => State['user']
    'auth-user': () => AuthToken | null
    'auth-user-id': () => Uuid | undefined
    connected: () => boolean | null
    'waiting-for-network?': () => boolean
    'should-connect?': () => boolean | null
    'wifi-only?': () => boolean
    'dismiss-push-token-nag?': () => boolean
    'skip-upgrade-nag?': () => boolean

    'api-versions': () => State['api']
    'api-version-mismatch': () => boolean
    'force-update-on-version-mismatch?': () => boolean
    'can-skip-upgrade?': () => boolean
    'show-upgrade-warning-on-resume?': () => boolean
    'show-upgrade-warning-on-start?': () => boolean

    'view-stack': () => ViewEntry[]
    'top-view': () => ViewEntry | undefined
    'bottom-view': () => ViewEntry | undefined
    'previous-view': () => ViewEntry | undefined
    'view-transition': () => string | null
  }
}

defineSubscriptions({
  initialised: ({ state }) => state.state === 'mg-webui.db/initialised',
  'left-burger-menu': ({ state }) => state.leftBurgerMenu,
  notifications: ({ state }) => state.notifications,
  warnings: ({ state }) => state.warnings,
  'warnings+errors-only': () =>
    (read('warnings') ?? []).filter(({ level }) => level === 'warning' || level === 'danger'),
  info: ({ state }) => state.info,

  'fetch-basic-data': ({ state }) => state.fetchBasicData,
  login: ({ state }) => state.login,
  user: ({ state }) => state.user,
  'auth-user': ({ state }) => state.user.authUser,
  'auth-user-id': ({ state }) => state.user.authUser?.id,
  connected: ({ state }) => state.user.connected,
  // Not during a first attempt to connect: nothing has gone wrong yet.
  'waiting-for-network?': ({ state: { user, fetchBasicData: refresh } }) =>
    user.authUser !== null &&
    !user.connected &&
    (read('initialised') || refresh.autoRetryIn !== null || (refresh.retryCount ?? 0) > 1),
  'should-connect?': ({ state }) => state.user.shouldConnect,
  'wifi-only?': ({ state }) => state.user.wifiOnly === true,
  'dismiss-push-token-nag?': ({ state }) => state.user.dismissPushTokenNag,
  'skip-upgrade-nag?': ({ state }) => state.user.skipUpgradeNag,

  'api-versions': ({ state }) => state.api,
  'api-version-mismatch': () => isBelowMinimum(read('api-versions')),
  'force-update-on-version-mismatch?': ({ state }) => state.api.forceUpgrade === true,
  'can-skip-upgrade?': () => isUpgradeSkippable(read('api-versions')),
  'show-upgrade-warning-on-resume?': () => isResumptionUpgradeNeeded(read('api-versions')),
  'show-upgrade-warning-on-start?': () => isStartupUpgradeNeeded(read('api-versions')),

  'view-stack': ({ state }) => state.viewStack,
  'top-view': ({ state }) => state.viewStack.at(-1),
  'bottom-view': ({ state }) => state.viewStack[0],
  'previous-view': ({ state }) => state.viewStack.at(-2),
  'view-transition': ({ state }) => state.viewTransition,
})
