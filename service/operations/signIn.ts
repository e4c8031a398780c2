// The version, signing in and out, and registering a device.
import { appVersion as version } from '../../src/core/settings'
import { DeviceSchema, LoginRequestSchema } from '../../src/model/api/account'
import { extend } from '../../src/model/derive'
import { isEmailLike } from '../../src/model/onboarding/recoverLogin'
import type { LoginResult } from '../../src/model/people/user'
import { nonEmptyString, record, string } from '../../src/model/schema'
import { addLogin, findSignIn, sendLoginLink } from '../accounts'
import { acceptInvitation } from '../invitations'
import { forAnyone, signedIn } from '../routing'

export const signInRoutes = [
  ...forAnyone({
    'GET version-extended': () => ({ version, 'force-upgrade': false, 'minimum-client-version': version }),

    'GET verify-email'({ data, query }) {
      const found = findSignIn(data, query(record({ email: string })).email) !== undefined
      return { found, message: found ? '' : 'We could not find an account with that address.' }
    },

    // A failed attempt is a 200 too: a 401 would tell the client that it has been signed out.
    'POST unified-login'(call): LoginResult {
      const { email: id, password } = call.body(LoginRequestSchema)
      const { account, address } = findSignIn(call.data, id) ?? {}
      if (!account) return { 'login-status': isEmailLike(id) ? 'no-user-email-sent' : 'no-user-for-phone' }
      if (password === account.password) {
        return { 'login-status': 'password-ok', 'auth-user': addLogin(call.data, account).authToken }
      }
      if (!address) return { 'login-status': password ? 'password-fail-email-fail' : 'no-password-email-fail' }
      sendLoginLink(call, account, address)
      return { 'login-status': password ? 'password-fail-email-sent' : 'no-password-email-sent' }
    },
  }),

  ...signedIn({
    'POST retrieve-user': ({ data, login, body }) => {
      acceptInvitation(data, login)
      return {
        ...login.authToken,
        'has-device-token': login.account.deviceTokens.has(body(DeviceSchema)['device-token'] ?? ''),
      }
    },

    'POST logout'({ data, login, body, closeSocketsOf }) {
      login.account.deviceTokens.delete(body(DeviceSchema)['device-token'] ?? '')
      data.loginsByToken.delete(login.authToken.token)
      closeSocketsOf(login)
    },

    'POST users/:me/devices'({ login, body }) {
      const deviceToken = body(extend(DeviceSchema, { 'device-token': nonEmptyString }))['device-token']
      login.account.deviceTokens.add(deviceToken)
      return deviceToken
    },
  }),
]
