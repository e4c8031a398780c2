// Putting off an update, and being asked again.
import { onEvent } from '../../core/events'
import { withBranch } from '../../core/values'

declare module '../../core/events' {
  interface Events {
    'mg-webui.views.page/do-not-upgrade-now': []
    'mg-webui.views.page/clear-do-not-upgrade-now': []
  }
}

onEvent('mg-webui.views.page/do-not-upgrade-now', ({ state }) => ({
  state: withBranch(state, 'user', { skipUpgradeNag: true }),
}))

onEvent('mg-webui.views.page/clear-do-not-upgrade-now', ({ state }) => ({
  state: withBranch(state, 'user', { skipUpgradeNag: false }),
}))
