// Finding an account by what somebody types, and signing it in.
import { randomUUID } from 'node:crypto'
import { normalizeEmail, normalizePhone } from '../src/model/people/addresses'
import type { OrgUser } from '../src/model/people/orgUser'
import { type Account, type Data, isActive, type Login } from './data'
import type { Call } from './routing'

export function findAccount(data: Data, orgUser: OrgUser): Account | undefined {
  return isActive(orgUser) ? data.accounts.find(({ id }) => id === orgUser.user_id) : undefined
}

export function getAddresses(orgUser: OrgUser): string[] {
  return [...orgUser.registered_email, ...orgUser.registered_phone]
}

export function findOtherOwner(data: Data, orgUser: OrgUser, address: string): OrgUser | undefined {
  return data.orgUsers.find((other) => other.user_id !== orgUser.user_id && getAddresses(other).includes(address))
}

/** The login id is an e-mail address, a phone number or a staff id. `address` is where a login link would go. */
export function findSignIn(data: Data, loginId: string): { account: Account; address: string | undefined } | undefined {
  const forms = [normalizeEmail(loginId), normalizePhone(loginId)]
  for (const orgUser of data.orgUsers) {
    const account = findAccount(data, orgUser)
    const addresses = getAddresses(orgUser)
    const address = addresses.find((known) => forms.includes(known))
    if (account && (address || orgUser.staff_uid === loginId.trim()))
      return { account, address: address ?? addresses[0] }
  }
  return undefined
}

export function addLogin(data: Data, account: Account): Login {
  const login = { account, authToken: { id: account.id, token: randomUUID(), updated_at: new Date() } }
  data.loginsByToken.set(login.authToken.token, login)
  return login
}

export function sendLoginLink({ data, sendMail }: Call, account: Account, to: string): void {
  sendMail({ to, text: 'Here is your link to log in.', link: `/m.html?t=${addLogin(data, account).authToken.token}` })
}

export function isPhoneLike(number: string): boolean {
  return /^\+?\d[\d-]+\d$/.test(number)
}

/** A new account has a password that nobody knows: its owner signs in by a link. */
export function ensureAccount(data: Data, { user_id }: OrgUser): Account {
  const known = data.accounts.find(({ id }) => id === user_id)
  const account = known ?? { id: user_id, password: randomUUID(), deviceTokens: new Set<string>() }
  if (!known) data.accounts.push(account)
  return account
}
