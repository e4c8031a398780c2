// Signing in, in two steps: is the id known, and is the password right. Without one the service sends a link.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import type { EmailVerification } from '../../model/people/emailVerification'
import type { LoginResult, LoginStatus } from '../../model/people/user'
import type { Login } from '../../state/login'
import { tryLaterWarning } from '../../state/notices'

/** A map, because the log knows a password by the name of its field. */
interface Credentials {
  id: string
  password: string | null
}

declare module '../../core/events' {
  interface Events {
    'login/try-advance-login-step': [credentials: Credentials]
    'login/email-verification-success': [credentials: Credentials, reply: EmailVerification]
    'login/email-verification-failure': []
    'login/request-unified-login': [credentials: Credentials]
    'login/rx-unified-login-response': [id: string, result: LoginResult]
    'login/rx-unified-login-error': [id: string, failure: ApiFailure]
    'login/forgotten-password': [id: string]
    'login/edit-field': [field: 'warningMessage', value: string | null]
  }
}

const isBusy = ({ loginView, login }: State) => loginView.verifyingEmail || login.status === 'in-progress'

onEvent('login/try-advance-login-step', ({ state }, credentials) => {
  const email = credentials.id.trim()
  if (email === '' || isBusy(state)) return undefined
  return {
    // What became of the last attempt would read as the outcome of this one.
    state: withBranch(withBranch(state, 'loginView', { verifyingEmail: true }), 'login', { status: null }),
    api: {
      operation: 'verify-email',
      params: { email },
      ok: ['login/email-verification-success', credentials],
      fail: ['login/email-verification-failure'],
    },
  }
})

function findWarning({ found, message }: EmailVerification): string | null {
  if (found) return null
  return message?.toLowerCase().includes('incorrect format')
    ? 'The phone number is not in the correct format.'
    : 'The mobile phone number, email address or company-issued ID is not registered with Tolvar.'
}

onEvent('login/email-verification-success', ({ state }, credentials, reply) => [
  { state: withBranch(state, 'loginView', { verifyingEmail: false, warningMessage: findWarning(reply) }) },
  reply.found && { dispatch: ['login/request-unified-login', credentials] },
])

onEvent('login/email-verification-failure', ({ state }) => ({
  state: withBranch(state, 'loginView', { verifyingEmail: false }),
  dispatch: ['warn', tryLaterWarning],
}))

onEvent('login/request-unified-login', ({ state }, { id, password }) => {
  const email = id.trim()
  return {
    state: { ...state, login: { email, status: 'in-progress', responseStatus: null } },
    api: {
      operation: 'unified-login',
      params: { email, password, 'device-token': state.platform.pushToken },
      ok: ['login/rx-unified-login-response', email],
      fail: ['login/rx-unified-login-error', email],
    },
  }
})

const outcomes: Record<LoginStatus, [status: Login['status'], isKnownId: boolean]> = {
  'password-ok': ['ok', true],
  'password-fail-email-sent': ['partial', true],
  'password-fail-email-fail': ['fail', true],
  'no-password-email-sent': ['ok', true],
  'no-password-email-fail': ['fail', true],
  'no-user-email-sent': ['partial', false],
  'no-user-email-fail': ['fail', false],
  'no-user-for-phone': ['fail', false],
  'invalid-token': ['fail', false],
}

onEvent('login/rx-unified-login-response', ({ state }, email, result) => {
  const authUser = result['login-status'] === 'password-ok' ? result['auth-user'] : undefined
  // A success that brings no token signs nobody in.
  const responseStatus =
    result['login-status'] === 'password-ok' && !authUser ? 'invalid-token' : result['login-status']
  const [status, isKnownId] = outcomes[responseStatus]
  return [
    { state: { ...state, login: { email, status, responseStatus } } },
    isKnownId && { swapAuthStore: { id: email } },
    authUser && { dispatch: ['rx-authenticated-user', email, authUser] },
  ]
})

onEvent('login/rx-unified-login-error', ({ state }, email, failure) => ({
  state: withBranch(state, 'login', { email, status: 'error' }),
  dispatch: ['report-api-failure', failure],
}))

onEvent(
  'login/forgotten-password',
  ({ state }, id) => !isBusy(state) && { dispatch: ['login/request-unified-login', { id, password: null }] },
)

onEvent('login/edit-field', ({ state }, field, value) => ({
  state: withBranch(state, 'loginView', { [field]: value }),
}))
