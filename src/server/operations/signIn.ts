// Signing in and out, and what belongs to the user across all orgs.
import { EmailVerificationSchema } from '../../model/people/emailVerification'
import { OrgSchema } from '../../model/people/org'
import { OrgUserSchema } from '../../model/people/orgUser'
import { type AuthToken, AuthTokenSchema, LoginResultSchema } from '../../model/people/user'
import type { Uuid } from '../../model/schema'
import { VersionInfoSchema } from '../../model/versions'
import { path } from '../address'
import { each, one } from '../replies'
import { request } from '../transport'

export interface Credentials {
  token: string
  deviceToken: string | null
  deviceType?: string
}

const open = { token: null }

export const signInOperations = {
  'version-extended': () => request('GET', path`version-extended`, open).then(one(VersionInfoSchema)),

  'verify-email': (query: { email: string }) =>
    request('GET', path`verify-email`, { ...open, query }).then(one(EmailVerificationSchema)),

  'unified-login': (body: { email: string; password: string | null; 'device-token': string | null }) =>
    request('POST', path`unified-login`, { ...open, body }).then(one(LoginResultSchema)),

  'retrieve-user': ({ token, deviceToken, deviceType }: Credentials) =>
    request('POST', path`retrieve-user`, {
      token,
      body: { 'device-token': deviceToken, 'device-type': deviceType ?? null },
    }).then(one(AuthTokenSchema)),

  logout: ({ deviceToken }: { deviceToken: string | null }) =>
    request('POST', path`logout`, { body: { 'device-token': deviceToken ?? undefined } }),

  // These two are asked while the user is not stored yet.
  'get-orgs': ({ id, token }: AuthToken) => request('GET', path`users/${id}/orgs`, { token }).then(each(OrgSchema)),

  'get-auth-org-users': ({ id, token }: AuthToken) =>
    request('GET', path`users/${id}/org-users`, { token }).then(each(OrgUserSchema)),

  'record-resume-event': ({ orgId, userId, platform }: { orgId: Uuid; userId: Uuid; platform: string }) =>
    request('POST', path`orgs/${orgId}/org-users/${userId}/resume`, { body: { platform } }),
}
