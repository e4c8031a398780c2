// The first events: the state learns where it runs and who was signed in last time.
import { onEvent } from '../core/events'
import { appVersion } from '../core/settings'
import { keepIfEqual, withBranch } from '../core/values'
import type { Platform } from '../state/platform'
import { initialAppDb, markInitialised } from '../state/tree'

declare module '../core/events' {
  interface Events {
    initialise: [platform: Pick<Platform, 'id' | 'language' | 'tz'>]
    'record-viewport-size': []
    'force-reload-app!': []
  }
}

onEvent('initialise', ({ authStore, pageToken }, platform) => {
  const blankSlate = {
    ...initialAppDb,
    platform: { ...initialAppDb.platform, ...platform, skipOffline: authStore['skip-offline?'] },
    api: { ...initialAppDb.api, clientVersion: appVersion },
    loginView: { ...initialAppDb.loginView, storedId: authStore.id },
    user: { ...initialAppDb.user, authUser: authStore['auth-user'], shouldConnect: true },
  }
  // With a token the splash page stays until the refresh has brought something to show.
  const hasToken = pageToken !== undefined || blankSlate.user.authUser !== null
  return {
    state: hasToken ? { ...blankSlate, info: 'Logging in…' } : markInitialised(blankSlate),
    dispatchAll: [['record-viewport-size'], ['refresh-basic-data']],
  }
})

onEvent('record-viewport-size', ({ state, measureViewport }) => {
  const { viewport } = state.platform
  return { state: withBranch(state, 'platform', { viewport: keepIfEqual(viewport, measureViewport(viewport)) }) }
})

onEvent('force-reload-app!', () => ({ reloadPage: true }))
