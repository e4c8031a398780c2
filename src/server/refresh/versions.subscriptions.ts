// Whether the service still accepts this version of the client.
import type { State } from '../../core/store'
import { defineSubscriptions, read } from '../../core/subscriptions'
import {
  isBelowMinimum,
  isResumptionUpgradeNeeded,
  isStartupUpgradeNeeded,
  isUpgradeSkippable,
} from '../../model/versions'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'api-versions': () => State['api']
    'api-version-mismatch': () => boolean
    'upgrade-available?': () => boolean
    'force-update-on-version-mismatch?': () => boolean
    'can-skip-upgrade?': () => boolean
    'show-upgrade-warning-on-resume?': () => boolean
    'show-upgrade-warning-on-start?': () => boolean
    'skip-upgrade-nag?': () => boolean
  }
}

defineSubscriptions({
  'api-versions': ({ state }) => state.api,
  'api-version-mismatch': () => isBelowMinimum(read('api-versions')),
  'upgrade-available?': () => read('api-versions').version !== null && read('api-version-mismatch'),
  'force-update-on-version-mismatch?': ({ state }) => state.api.forceUpgrade === true,
  'can-skip-upgrade?': () => isUpgradeSkippable(read('api-versions')),
  'show-upgrade-warning-on-resume?': () => isResumptionUpgradeNeeded(read('api-versions')),
  'show-upgrade-warning-on-start?': () => isStartupUpgradeNeeded(read('api-versions')),
  'skip-upgrade-nag?': ({ state }) => state.user.skipUpgradeNag,
})
