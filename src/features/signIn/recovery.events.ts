// Recovering a lost login: the user tells who they are, and each reply of the service names the next step.
import { type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { ApiFailure } from '../../model/api/failure'
import type { RecoverLoginDetails, RecoveryMatch, SupportReply } from '../../model/onboarding/recoverLogin'
import type { Route } from '../../server/api.effects'
import type { Recovery, RecoveryRequest } from '../../state/login'

declare module '../../core/events' {
  interface Events {
    'recover-login/show-view': []
    'recover-login/go-back-to-login-view': []
    'recover-login/submit-user-info': [info: RecoverLoginDetails]
    'recover-login/choose-user': [match: RecoveryMatch['org-user']]
    'recover-login/submit-contact-info': [contact: { 'user-contact': string }]
    'recover-login/retry': []
    'recover-login/rx-reply': [reply: SupportReply]
    'recover-login/rx-failure': [failure: ApiFailure]
  }
}

function send(state: State, request: RecoveryRequest): Outcome {
  const { response = null, hasFailed = false, isWaiting } = state.recoverLogin ?? {}
  if (isWaiting) return undefined
  const route: Route<SupportReply> = { ok: ['recover-login/rx-reply'], fail: ['recover-login/rx-failure'] }
  return {
    state: { ...state, recoverLogin: { request, response, hasFailed, isWaiting: true } },
    api:
      'user-contact' in request
        ? { operation: 'recover-login-support', params: request, latestOnly: true, ...route }
        : { operation: 'recover-login', params: request, latestOnly: true, ...route },
  }
}

/** The later steps repeat the details that the service worked from. */
function getUserInfo({ request, response }: Recovery) {
  return { 'user-info': response?.action?.['user-info'] ?? request['user-info'] }
}

/** Nobody waits for the answer once the user has gone back to the login page. */
function settle(state: State, outcome: Partial<Recovery>): Outcome {
  const recovery = state.recoverLogin
  return recovery?.isWaiting && { state: { ...state, recoverLogin: { ...recovery, ...outcome, isWaiting: false } } }
}

// Not a push, whose modal rules are for somebody who is signed in.
onEvent('recover-login/show-view', ({ state }) => ({
  state: { ...state, viewStack: [{ view: 'recover-login/view' }] },
}))

onEvent('recover-login/go-back-to-login-view', ({ state }) => ({
  state: { ...state, recoverLogin: undefined, viewStack: [] },
}))

onEvent('recover-login/submit-user-info', ({ state }, info) => send(state, { 'user-info': info }))

onEvent('recover-login/choose-user', ({ state }, { org_id, user_id }) => {
  const choice = { 'org-id': org_id, 'user-id': user_id }
  return state.recoverLogin && send(state, { ...getUserInfo(state.recoverLogin), 'user-choice': choice })
})

onEvent(
  'recover-login/submit-contact-info',
  ({ state }, contact) => state.recoverLogin && send(state, { ...getUserInfo(state.recoverLogin), ...contact }),
)

onEvent('recover-login/retry', ({ state }) => state.recoverLogin && send(state, state.recoverLogin.request))

onEvent('recover-login/rx-reply', ({ state }, response) => settle(state, { response, hasFailed: false }))

onEvent('recover-login/rx-failure', ({ state }) => settle(state, { hasFailed: true }))
