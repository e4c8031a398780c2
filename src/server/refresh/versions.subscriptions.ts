// Whether the service still accepts this version of the client.
import type { State } from '../../core/store'
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isBelowMinimum, isStartupUpgradeNeeded, isUpgradeAvailable, isUpgradeSkippable } from '../../model/versions'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'api-versions': () => State['api']
    'upgrade-available?': () => boolean
    'can-skip-upgrade?': () => boolean
    'skip-upgrade-nag?': () => boolean
    // No view shows these, but an org's tab settings may name them for a badge.
    'api-version-mismatch': () => boolean
    'force-update-on-version-mismatch?': () => boolean
    'show-upgrade-warning-on-start?': () => boolean
    'show-upgrade-warning-on-resume?': () => boolean
  }
}

defineSubscriptions({
  'api-versions': ({ state }) => state.api,
  'upgrade-available?': () => isUpgradeAvailable(read('api-versions')),
  'can-skip-upgrade?': () => isUpgradeSkippable(read('api-versions')),
  'skip-upgrade-nag?': ({ state }) => state.user.skipUpgradeNag,
  'api-version-mismatch': () => isBelowMinimum(read('api-versions')),
  'force-update-on-version-mismatch?': () => read('api-versions').forceUpgrade === true,
  'show-upgrade-warning-on-start?': () => isStartupUpgradeNeeded(read('api-versions')),
  'show-upgrade-warning-on-resume?': () => !read('can-skip-upgrade?'),
})
