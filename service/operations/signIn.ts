// The version, signing in and out, and registering a device.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { normalizeEmail } from '../../src/model/people/names'
import type { LoginResult } from '../../src/model/people/user'
import { nonEmptyString, record, string } from '../../src/model/schema'
import type { Account, Data, Login } from '../data'
import { forAnyone, signedIn } from '../routing'

const version = '2.8.9'
const DeviceSchema = record({ 'device-token': v.nullish(string) })

function findAccount(data: Data, email: string): Account | undefined {
  return data.accounts.find((account) => account.email === normalizeEmail(email))
}

function addLogin(data: Data, account: Account): Login {
  const login = { account, authToken: { id: account.id, token: randomUUID(), updated_at: new Date() } }
  data.loginsByToken.set(login.authToken.token, login)
  return login
}

export const signInRoutes = [
  ...forAnyone({
    'GET version-extended': () => ({ version, 'force-upgrade': false, 'minimum-client-version': version }),

    'GET verify-email'({ data, query }) {
      const found = findAccount(data, query(record({ email: string })).email) !== undefined
      return { found, message: found ? '' : 'We could not find an account with that address.' }
    },

    // A failed attempt is a 200 too: a 401 would tell the client that it has been signed out.
    'POST unified-login'({ data, body }): LoginResult {
      const { email, password } = body(record({ email: string, password: v.nullish(string) }))
      const account = findAccount(data, email)
      if (!account) return { 'login-status': 'no-user-email-sent' }
      if (!password) return { 'login-status': 'no-password-email-sent' }
      if (password !== account.password) return { 'login-status': 'password-fail-email-sent' }
      return { 'login-status': 'password-ok', 'auth-user': addLogin(data, account).authToken }
    },
  }),

  ...signedIn({
    'POST retrieve-user': ({ login, body }) => ({
      ...login.authToken,
      'has-device-token': login.account.deviceTokens.has(body(DeviceSchema)['device-token'] ?? ''),
    }),

    'POST logout'({ data, login, body, closeSocketsOf }) {
      login.account.deviceTokens.delete(body(DeviceSchema)['device-token'] ?? '')
      data.loginsByToken.delete(login.authToken.token)
      closeSocketsOf(login)
    },

    'POST users/:me/devices'({ login, body }) {
      const deviceToken = body(record({ 'device-token': nonEmptyString }))['device-token']
      login.account.deviceTokens.add(deviceToken)
      return deviceToken
    },
  }),
]
