// The step at which the recovery of a login stands.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { SupportReply } from '../../model/onboarding/recoverLogin'
import { findTopView } from '../../state/viewStack'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'recover-login/shown?': () => boolean
    'recover-login/waiting?': () => boolean
    'recover-login/response-data': () => SupportReply
    /** One of the page's own steps, or the action that the service has named, which this client may not know. */
    'recover-login/key': () => string
  }
}

defineSubscriptions({
  'recover-login/shown?': ({ state }) => findTopView(state)?.view === 'recover-login/view',
  'recover-login/waiting?': ({ state }) => state.recoverLogin?.isWaiting === true,
  'recover-login/response-data': ({ state }) => state.recoverLogin?.response ?? null,
  'recover-login/key': ({ state }) => {
    if (state.recoverLogin?.hasFailed) return 'request-failed'
    const { action, message } = read('recover-login/response-data') ?? {}
    return action?.['recovery-action'] ?? (message ? 'display-message' : 'collect-user-info')
  },
})
