// Inviting a person, and listing, re-sending and revoking invitations.
import { EmailInviteSchema, InviteAddressSchema, type PhoneAddress } from '../../src/model/onboarding/invite'
import { isEmailLike } from '../../src/model/onboarding/recoverLogin'
import { normalizeEmail, normalizePhone } from '../../src/model/people/addresses'
import { countries } from '../../src/model/people/countries'
import type { OrgUser } from '../../src/model/people/orgUser'
import { getInvitePermissions, type InviteAction } from '../../src/model/people/rights'
import { findOtherOwner, isPhoneLike } from '../accounts'
import { findOrgUser, getOrgUser, isActive } from '../data'
import { refuse } from '../http'
import { addInvitation, deliver } from '../invitations'
import { type Call, forAnyone, inOrg, type SignedInCall, signedIn } from '../routing'

/**
 * Ends in a 403 unless the caller is an active member of the org and holds the right for this
 * action towards this invitee. The org is an argument because the DELETE route has none in its
 * path and passes the one stored in the invitation.
 */
function getInvitee(
  { data, me }: SignedInCall,
  orgId: string,
  userId: string | undefined,
  action: InviteAction,
): OrgUser {
  const [viewer, invitee] = [findOrgUser(data, orgId, me), getOrgUser(data, orgId, userId)]
  const isAllowed = viewer && isActive(viewer) && getInvitePermissions(viewer, invitee).includes(action)
  return isAllowed ? invitee : refuse(403, `The right to ${action} invitations is missing`)
}

/**
 * A plain string, or a number that already starts with '+', is only normalized. Otherwise the
 * dialling code of the country goes in front and one leading zero is dropped: code 43 with
 * '0664123' becomes '+43664123'.
 */
function toInternational(number: PhoneAddress): string {
  const text = normalizePhone(typeof number === 'string' ? number : number.phone)
  if (typeof number === 'string' || text.startsWith('+')) return text
  const diallingCode = countries.find(([, isoCode]) => isoCode === number['country-code'])?.[2]
  return `+${diallingCode}${text.replace(/^0/, '')}`
}

/**
 * The token in the path is the invitation's id. A miss gives undefined, and each route chooses its
 * own reply to that.
 */
function findInvitation({ data, params }: Call) {
  return data.invitations.find(({ invite }) => invite.id === params.token)
}

export const invitationRoutes = [
  ...inOrg({
    'GET org-users/:userId/invites'(call) {
      const { org_id, user_id } = getInvitee(call, call.org.id, call.params.userId, 'view')
      const all = call.data.invitations.map(({ invite }) => invite)
      // Cancelled and accepted invitations are listed too, since nothing filters by status.
      return ['ok', { invites: all.filter((invite) => invite.org_id === org_id && invite.user_id === user_id) }]
    },

    'POST org-users/:userId/invites'(call) {
      const invitee = getInvitee(call, call.org.id, call.params.userId, 'send')
      const request = call.body(InviteAddressSchema)
      const address = request.authtype === 'sms' ? toInternational(request.authaddr) : normalizeEmail(request.authaddr)
      // The check sees the converted address, so a number put together from a country code is
      // judged in its final form. The reply returns the request as the client sent it.
      if (!(request.authtype === 'sms' ? isPhoneLike : isEmailLike)(address))
        return ['onboarding/invalid-authaddr', request]
      // Nothing is stored or sent while another person holds the address. The reply then carries
      // both people, so that the client can show the conflict.
      const owner = findOtherOwner(call.data, invitee, address)
      if (!owner) return deliver(call, addInvitation(call.data, invitee, address, { created_by_user_id: call.me }))
      const people = { 'org-user': invitee, 'conflicting-org-user': owner }
      return ['onboarding/authaddr-not-unique', { authtype: request.authtype, authaddr: address, ...people }]
    },
  }),

  // The invited person may ask for the link again before they can sign in. It only goes to the invited address.
  ...forAnyone({
    'POST invites/:token'(call) {
      const invitation = findInvitation(call)
      // A cancelled invitation gets the same reply as an unknown one.
      if (!invitation || invitation.invite.status === 'cancelled')
        return ['onboarding/no-invite', { 'invite-id': call.params.token }]
      const { status, org_id, user_id, authaddr, created_by_user_id } = invitation.invite
      // An invitation that is still open is delivered again as it is, without a second record.
      if (status !== 'accepted') return deliver(call, invitation)
      // An accepted one stays as it was. A new invitation goes to the same address and keeps the
      // first inviter as its creator.
      return deliver(
        call,
        addInvitation(call.data, getOrgUser(call.data, org_id, user_id), authaddr, { created_by_user_id }),
      )
    },
  }),

  ...signedIn({
    'DELETE invites/:token'(call) {
      const { invite, logins } = findInvitation(call) ?? refuse(404, 'No such invitation')
      // Called only for its refusal. It comes before the status check, so a caller without the
      // right gets the 403 and does not learn whether the invitation was accepted.
      getInvitee(call, invite.org_id, invite.user_id, 'revoke')
      if (invite.status === 'accepted') refuse(409, 'The invitation was accepted already')
      invite.status = 'cancelled'
      // The status alone would leave the tokens of the invitation's logins in the map, where they
      // could still be looked up.
      for (const { authToken } of logins) call.data.loginsByToken.delete(authToken.token)
      return ['ok', { 'invite-id': invite.id }]
    },

    'POST send-invite'({ data, me, body, sendMail }) {
      const request = body(EmailInviteSchema)
      // The org comes from the body here, so membership has to be looked up by hand. This route
      // only sends a mail and adds no entry to the invitations.
      const sender = findOrgUser(data, request.org, me) ?? refuse(403, 'Not a member of this org')
      if (!isEmailLike(request['invitee-email'])) refuse(400, 'The email is not valid')
      sendMail({ to: request['invitee-email'], text: `${sender.name} invites you to Tolvar.` })
    },
  }),
]
