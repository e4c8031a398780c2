// Invitations to an org and their confirmations. A refusal is a reply like any other: a pair of a tag and its data.
import type { AcceptInviteRequestSchema, EmailInviteSchema, InviteAddress } from '../../model/onboarding/invite'
import {
  AcceptInviteResultSchema,
  ConfirmationLookupResultSchema,
  ConfirmationResultSchema,
  InviteLookupResultSchema,
  type InvitesResult,
  InvitesSchema,
  RejectInviteResultSchema,
  ResendInviteResultSchema,
  SendInviteResultSchema,
} from '../../model/onboarding/results'
import type { Infer } from '../../model/schema'
import { path } from '../address'
import { one, pageIn } from '../replies'
import { request, tell } from '../transport'
import { belowOrgUser, type OfOrgUser, withoutSignIn } from './params'

type OfInvite = { inviteToken: string }
type OfConfirmation = { confirmationToken: string }

const invites = pageIn('invites', InvitesSchema)

export const inviteOperations = {
  'invite-email': (body: Infer<typeof EmailInviteSchema>) => tell('POST', path`send-invite`, { body }),

  'send-invite': ({ orgId, userId, ...body }: OfOrgUser & InviteAddress) =>
    request('POST', belowOrgUser({ orgId, userId }, path`invites`), { body }).then(one(SendInviteResultSchema)),

  'list-org-user-invites': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`invites`)).then((reply): InvitesResult => ['ok', invites(Object(reply)[1])]),

  'resend-invite': ({ inviteToken }: OfInvite) =>
    request('POST', path`invites/${inviteToken}`).then(one(ResendInviteResultSchema)),

  'reject-invite': ({ inviteToken }: OfInvite) =>
    request('DELETE', path`invites/${inviteToken}`).then(one(RejectInviteResultSchema)),

  'find-invite': ({ inviteToken }: OfInvite) =>
    request('GET', path`invites/${inviteToken}`, withoutSignIn).then(one(InviteLookupResultSchema)),

  'accept-invite': (body: Infer<typeof AcceptInviteRequestSchema>) =>
    request('POST', path`confirmations`, { ...withoutSignIn, body }).then(one(AcceptInviteResultSchema)),

  'find-confirmation': ({ confirmationToken }: OfConfirmation) =>
    request('GET', path`confirmations/${confirmationToken}`, withoutSignIn).then(one(ConfirmationLookupResultSchema)),

  'confirm-password': ({ confirmationToken, password }: OfConfirmation & { password: string }) =>
    request('POST', path`confirmations/${confirmationToken}`, { ...withoutSignIn, body: { password } }).then(
      one(ConfirmationResultSchema),
    ),

  'forgotten-confirmation-password': ({ inviteToken }: OfInvite) =>
    request('POST', path`invites/${inviteToken}`, withoutSignIn).then(one(ResendInviteResultSchema)),
}
