// Sending an invitation, which is a login link, and noticing that the link was followed.
import { randomUUID } from 'node:crypto'
import type { Invite } from '../src/model/onboarding/invite'
import { isEmailLike } from '../src/model/onboarding/recoverLogin'
import type { OrgUser } from '../src/model/people/orgUser'
import { addLogin, ensureAccount } from './accounts'
import { type Data, getOrgUser, type Invitation, type Login, takeTime } from './data'
import type { Call } from './routing'

/** Messages to an address that holds this word cannot be delivered. */
const bounceMark = 'bounce'

export function addInvitation(data: Data, { org_id, user_id }: OrgUser, authaddr: string, fields: Partial<Invite>) {
  const invite: Invite = {
    id: randomUUID(),
    org_id,
    user_id,
    authtype: isEmailLike(authaddr) ? 'email' : 'sms',
    authaddr,
    status: 'created',
    created_at: takeTime(data),
    created_by_user_id: null,
    external_uid: null,
    ...fields,
  }
  const invitation: Invitation = { invite, logins: [] }
  data.invitations.push(invitation)
  return invitation
}

/** Gives the reply of a send or a re-send. */
export function deliver({ data, sendMail }: Call, { invite, logins }: Invitation) {
  invite.status = invite.authaddr.includes(bounceMark) ? 'notsent' : 'created'
  if (invite.status === 'notsent') return ['onboarding/send-failure', { invite }]
  const login = addLogin(data, ensureAccount(data, getOrgUser(data, invite.org_id, invite.user_id)))
  logins.push(login)
  sendMail({ to: invite.authaddr, text: 'You are invited to Tolvar.', link: `/m.html?t=${login.authToken.token}` })
  return ['ok', { invite }]
}

/** The first use of an invitation's link registers the address that the link was sent to. */
export function acceptInvitation(data: Data, login: Login): void {
  const invite = data.invitations.find(({ logins }) => logins.includes(login))?.invite
  if (invite?.status !== 'created') return
  invite.status = 'accepted'
  const orgUser = getOrgUser(data, invite.org_id, invite.user_id)
  const field = invite.authtype === 'email' ? 'registered_email' : 'registered_phone'
  orgUser[field] = [...new Set([...orgUser[field], invite.authaddr])]
}
