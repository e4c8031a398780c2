// The app's life after its start: it is paused and resumed, the network returns, a link signs somebody in.
import { onEvent } from '../core/events'
import { withBranch } from '../core/values'
import { type ApiFailure, isUnauthorized } from '../model/api/failure'
import { refusedTokenWarning } from '../state/notices'
import { shouldConnectOn } from '../state/user'

declare module '../core/events' {
  interface Events {
    pause: []
    /** The app itself or the network is back. */
    resume: []
    'finish-resume': [wasOpenedBySignInLink: boolean]
    online: [connectionType: string | null]
    offline: []
    'set-wifi-only-flag': [wifiOnly: boolean]
    /** Takes effect at once, and is kept on the phone. */
    'toggle-wifi-only-flag': []
    /** The token stands under its name, so that the log hides it. */
    'mg-webui.platform.universal-links/force-retrieve-user': [link: { token: string }]
    'rx-fail-retrieve-user': [failure: ApiFailure]
  }
}

const splashAfterResumeMs = 2000

onEvent('pause', () => ({
  followSignInLinks: false,
  dispatchAll: [['save-conversaton-edit-messages'], ['save-app-db']],
}))

onEvent('resume', ({ state }) => ({
  // Nothing speaks of an outage any more. Should the first attempt come too early, the next ones follow soon.
  state: withBranch(state, 'fetchBasicData', { retryCount: null, autoRetryIn: null }),
  writeToIosLog: 'resume handler',
  dispatchAll: [['record-resume'], ['restore-conversation-edit-messages']],
  awaitOpenedLink: { ok: ['finish-resume'] },
  hideSplashScreen: { delay: splashAfterResumeMs },
}))

onEvent('finish-resume', (_, wasOpenedBySignInLink) => [
  wasOpenedBySignInLink && { dispatch: ['warn', { level: 'info', message: 'Re-authenticating…' }] },
  { dispatch: ['refresh-basic-data'], followSignInLinks: true },
])

onEvent('online', ({ state }, connectionType) => {
  const shouldConnect = shouldConnectOn(state.user, connectionType)
  return {
    state: withBranch(withBranch(state, 'platform', { online: true }), 'user', { shouldConnect }),
    dispatch: [shouldConnect ? 'resume' : 'mg-webui.handlers.core/disconnect'],
  }
})

onEvent('offline', ({ state }) => ({
  state: withBranch(state, 'platform', { online: false }),
  dispatch: ['unsubscribe-from-user-chan'],
}))

onEvent('set-wifi-only-flag', ({ state }, wifiOnly) => ({ state: withBranch(state, 'user', { wifiOnly }) }))

onEvent('toggle-wifi-only-flag', ({ state, connectionType }) => ({
  dispatchAll: [['set-wifi-only-flag', !state.user.wifiOnly], ['online', connectionType], ['save-app-db']],
}))

// The link may be somebody else's, and the user may decline it. With the push token, the service would send that person's
// alerts to this phone all the same, so it is left out. The refresh that follows a sign-in registers the phone.
onEvent('mg-webui.platform.universal-links/force-retrieve-user', (_, { token }) => ({
  api: {
    operation: 'retrieve-user',
    params: { token, deviceToken: null },
    ok: ['rx-authenticated-user', null],
    fail: ['rx-fail-retrieve-user'],
  },
}))

// Whoever is signed in stays so when a link with another token is refused.
onEvent('rx-fail-retrieve-user', (_, failure) => ({
  dispatch: isUnauthorized(failure) ? ['warn', refusedTokenWarning] : ['report-api-failure', failure],
}))
