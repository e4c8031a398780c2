// Signing in and out, and what belongs to the user across all orgs.
import type { DeviceSchema, LoginRequestSchema } from '../../model/api/account'
import { isUnauthorized } from '../../model/api/failure'
import {
  RecoveryReplySchema,
  type RecoveryRequestSchema,
  readSupportReply,
  type SupportRequestSchema,
} from '../../model/onboarding/recoverLogin'
import { EmailVerificationSchema } from '../../model/people/emailVerification'
import { OrgSchema } from '../../model/people/org'
import { OrgUserSchema } from '../../model/people/orgUser'
import { type AuthToken, AuthTokenSchema, LoginResultSchema } from '../../model/people/user'
import type { Infer, Sendable } from '../../model/schema'
import { VersionInfoSchema } from '../../model/versions'
import { path } from '../address'
import { ApiError } from '../apiError'
import { eachReadable, one } from '../replies'
import { request, tell } from '../transport'
import { withoutSignIn } from './params'

export interface Credentials {
  token: string
  deviceToken: string | null
  deviceType?: string
}

/** A token that the service refuses is signed out already, which is all that a sign-out asks for. */
function acceptRefusedToken(error: unknown): void {
  if (!(error instanceof ApiError && isUnauthorized(error.failure))) throw error
}

export const signInOperations = {
  version: () => request('GET', path`version`, withoutSignIn),

  'version-extended': () => request('GET', path`version-extended`, withoutSignIn).then(one(VersionInfoSchema)),

  'verify-email': (query: { email: string }) =>
    request('GET', path`verify-email`, { ...withoutSignIn, query }).then(one(EmailVerificationSchema)),

  'unified-login': (body: Infer<typeof LoginRequestSchema>) =>
    request('POST', path`unified-login`, { ...withoutSignIn, body }).then(one(LoginResultSchema)),

  login: ({ id, password, deviceToken }: { id: string; password: string; deviceToken?: string | null }) =>
    request('GET', path`login`, { ...withoutSignIn, query: { id, password, device_token: deviceToken } }).then(
      one(AuthTokenSchema),
    ),

  'retrieve-user': ({ token, deviceToken, deviceType }: Credentials) =>
    request('POST', path`retrieve-user`, {
      token,
      body: { 'device-token': deviceToken, 'device-type': deviceType ?? null } satisfies Sendable<typeof DeviceSchema>,
    }).then(one(AuthTokenSchema)),

  /** Without a token, it is the signed-in user who signs out. */
  logout: ({ token, deviceToken }: { token?: string; deviceToken: string | null }) =>
    tell('POST', path`logout`, {
      token,
      body: { 'device-token': deviceToken ?? undefined } satisfies Sendable<typeof DeviceSchema>,
    }).catch(acceptRefusedToken),

  // These three are asked while the user is not stored yet.
  'get-orgs': ({ id, token }: AuthToken) =>
    request('GET', path`users/${id}/orgs`, { token }).then(eachReadable(OrgSchema)),

  'get-auth-org-users': ({ id, token }: AuthToken) =>
    request('GET', path`users/${id}/org-users`, { token }).then(eachReadable(OrgUserSchema)),

  'register-device': ({
    user,
    deviceToken,
    deviceType,
  }: {
    user: AuthToken
    deviceToken: string
    deviceType: string
  }) =>
    tell('POST', path`users/${user.id}/devices`, {
      token: user.token,
      body: { 'device-token': deviceToken, 'device-type': deviceType } satisfies Sendable<typeof DeviceSchema>,
    }),

  'recover-login': (body: Infer<typeof RecoveryRequestSchema>) =>
    request('POST', path`recover-login`, { ...withoutSignIn, body }).then(one(RecoveryReplySchema)),

  'recover-login-support': (body: Infer<typeof SupportRequestSchema>) =>
    tell('POST', path`recover-login/support`, { ...withoutSignIn, body }).then(readSupportReply),
}
