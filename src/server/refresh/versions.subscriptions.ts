// Whether the service still accepts this version of the client.
import type { State } from '../../core/store'
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isUpgradeAvailable, isUpgradeSkippable } from '../../model/versions'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'api-versions': () => State['api']
    'upgrade-available?': () => boolean
    'can-skip-upgrade?': () => boolean
    'skip-upgrade-nag?': () => boolean
  }
}

defineSubscriptions({
  'api-versions': ({ state }) => state.api,
  'upgrade-available?': () => isUpgradeAvailable(read('api-versions')),
  'can-skip-upgrade?': () => isUpgradeSkippable(read('api-versions')),
  'skip-upgrade-nag?': ({ state }) => state.user.skipUpgradeNag,
})
