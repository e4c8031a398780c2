// The rules of the invitation screen: what a tap on an invitation offers, and the words for a refusal.
import type { InviteStatus } from '../../model/onboarding/invite'
import type { ResendInviteResult, SendInviteResult } from '../../model/onboarding/results'
import type { InviteAction } from '../../model/people/rights'
import type { AdminBranches } from '../../state/org/admin'

export type InvitesView = AdminBranches['manageInvitesView']

export const defaultCountryCode = 'GB'

export function findInviteMenu(status: InviteStatus, rights: readonly InviteAction[]) {
  if (status === 'cancelled' || !rights.includes('resend')) return undefined
  return status !== 'accepted' && rights.includes('revoke') ? 'resend-or-revoke-invite' : 'resend-invite'
}

export function describeRefusal([tag, data]: SendInviteResult | ResendInviteResult): string {
  if (tag === 'onboarding/send-failure') {
    return `Failed to send invite to ‘${data.invite.authaddr}’ please try re-sending by tapping on the invite below or contact technical support`
  }
  if (tag !== 'onboarding/invalid-authaddr' && tag !== 'onboarding/authaddr-not-unique') {
    return 'Failed to send invite, please contact technical support'
  }
  const kind = data.authtype === 'sms' ? 'phone number' : 'email address'
  const address = typeof data.authaddr === 'string' ? data.authaddr : data.authaddr.phone
  const fault = tag === 'onboarding/invalid-authaddr' ? 'is not valid!' : 'is already in use by a different user'
  return `The ${kind} ‘${address}’ ${fault}`
}
