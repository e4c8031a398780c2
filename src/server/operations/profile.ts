// One person's own record in an org: the profile, the addresses they sign in with, and where they are signed in.
import { EmailInviteResultSchema, SmsInviteResultSchema } from '../../model/admin/inviteResult'
import type { DeregistrationSchema, RegistrationSchema } from '../../model/api/account'
import { OrgUserSchema, type OrgUserUpdate, withoutMissingName } from '../../model/people/orgUser'
import { type RegisteredSignIn, RegisteredSignInSchema } from '../../model/people/user'
import { anyMap, type Sendable } from '../../model/schema'
import { path } from '../address'
import { each, one } from '../replies'
import { request, tell } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

/** With `contactBack`, the service sends a confirmation to the new address. */
type Registration = OfOrgUser & { contactBack?: boolean | undefined }

export const profileOperations = {
  'upsert-org-user': ({ orgUser }: { orgUser: OrgUserUpdate }) =>
    request('POST', path`orgs/${orgUser.org_id}/org-users/${orgUser.user_id}`, {
      body: withoutMissingName(orgUser),
    }).then(one(OrgUserSchema)),

  'auth-org-user-register-email-address': ({ email, contactBack = true, ...user }: Registration & { email: string }) =>
    request('POST', belowOrgUser(user, path`registered-emails`), {
      body: { email, 'contact-back?': contactBack } satisfies Sendable<typeof RegistrationSchema>,
    }).then(one(EmailInviteResultSchema)),

  'auth-org-user-deregister-email-address': ({ email, ...user }: OfOrgUser & { email: string }) =>
    request('DELETE', belowOrgUser(user, path`registered-emails/${email}`)).then(one(OrgUserSchema)),

  'auth-org-user-register-phone': ({ phone, contactBack = true, ...user }: Registration & { phone: string }) =>
    request('POST', belowOrgUser(user, path`registered-phones`), {
      body: { phone, 'contact-back?': contactBack } satisfies Sendable<typeof RegistrationSchema>,
    }).then(one(SmsInviteResultSchema)),

  'auth-org-user-deregister-phone': ({ phone, ...user }: OfOrgUser & { phone: string }) =>
    request('DELETE', belowOrgUser(user, path`registered-phones/${phone}`)).then(one(OrgUserSchema)),

  'registered-auth-tokens': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`auth-tokens-info`)).then(each(RegisteredSignInSchema)),

  'delete-registered-auth-tokens': ({ devices, ...user }: OfOrgUser & { devices: readonly RegisteredSignIn[] }) =>
    tell('POST', belowOrgUser(user, path`auth-tokens-info`), {
      body: { devices } satisfies Sendable<typeof DeregistrationSchema>,
    }),

  'redact-org-user': (user: OfOrgUser) =>
    request('POST', belowOrgUser(user, path`redact`), { body: {} }).then(one(anyMap)),

  'unredact-org-user': (user: OfOrgUser) =>
    request('POST', belowOrgUser(user, path`unredact`), { body: {} }).then(one(anyMap)),
}
