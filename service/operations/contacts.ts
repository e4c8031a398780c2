// The e-mail addresses, phone numbers and devices with which a person can sign in.
import { DeregistrationSchema, RegistrationSchema } from '../../src/model/api/account'
import { isEmailLike } from '../../src/model/onboarding/recoverLogin'
import { normalizeEmail, normalizePhone } from '../../src/model/people/addresses'
import type { OrgUser } from '../../src/model/people/orgUser'
import type { RegisteredSignIn } from '../../src/model/people/user'
import { permissionKeys } from '../../src/model/permissions/keys'
import { findAccount, findOtherOwner, getAddresses, isPhoneLike, sendLoginLink } from '../accounts'
import { getOrgUser } from '../data'
import { refuse, refuseInPlainText } from '../http'
import { inOrg, type OrgCall, requirePermission } from '../routing'
import { changeOrgUser } from '../staff'

/**
 * Register and deregister are written once and read from this table what differs. `field` names
 * the list on the org user that is changed, and `channel` goes into the reply tag, so that a phone
 * number saved without a login link answers 'org-users/sms-skipped'. `as const` keeps the field
 * names literal, which lets `orgUser[field]` be typed.
 */
const kinds = {
  email: { field: 'registered_email', channel: 'email', normalize: normalizeEmail, isValid: isEmailLike },
  phone: {
    field: 'registered_phone',
    channel: 'sms',
    normalize: normalizePhone,
    isValid: isPhoneLike,
  },
} as const
type Kind = keyof typeof kinds

/** The person of the path, if the caller may manage how they sign in. A new user is one who was never seen. */
function getManagedOrgUser(call: OrgCall): OrgUser {
  const orgUser = getOrgUser(call.data, call.org.id, call.params.userId)
  const forNewUsers = orgUser.first_seen ? [] : [permissionKeys.manageNewUserDevices]
  // On their own record the caller needs no permission. That is decided by object identity, so it
  // holds only while `getOrgUser` hands back the same object that `call.orgUser` refers to.
  if (orgUser !== call.orgUser) requirePermission(call, permissionKeys.manageAllUserDevices, ...forNewUsers)
  return orgUser
}

function register(call: OrgCall, kind: Kind) {
  const { field, channel, normalize, isValid } = kinds[kind]
  const orgUser = getManagedOrgUser(call)
  const input = call.body(RegistrationSchema)
  // A body without the key for this kind becomes an empty string and goes through the same
  // validity check as any other input.
  const address = normalize(input[kind] ?? '')
  if (!isValid(address)) refuse(400, `The ${kind} is not valid`)
  // This has to come before the change below, so that a refused address is never stored. The reply
  // names the address in its normalized form.
  if (findOtherOwner(call.data, orgUser, address)) {
    refuse(409, [`org-users/registered-${kind}-not-unique`, orgUser, address])
  }
  // The set makes a repeated registration harmless: ['a', 'b'] with 'a' stays ['a', 'b'], and the
  // request still goes on to the login link.
  changeOrgUser(orgUser, { [field]: [...new Set([...orgUser[field], address])] })
  const account = findAccount(call.data, orgUser)
  // Skipped refers to the login link alone. By now the address is already saved, whether or not
  // the person has an account.
  if (!input['contact-back?'] || !account) return [`org-users/${channel}-skipped`, orgUser, address]
  sendLoginLink(call, account, address)
  return ['ok', orgUser, address]
}

function deregister(call: OrgCall, kind: Kind): OrgUser {
  const { field, normalize } = kinds[kind]
  const orgUser = getManagedOrgUser(call)
  // Normalized as in `register`, because the list holds normalized addresses and `includes`
  // compares exactly.
  const address = normalize(call.params.address ?? '')
  if (!orgUser[field].includes(address)) refuse(404, `The ${kind} is not registered`)
  return changeOrgUser(orgUser, { [field]: orgUser[field].filter((other) => other !== address) })
}

function listSignIns(call: OrgCall): RegisteredSignIn[] {
  const orgUser = getManagedOrgUser(call)
  // Takes any iterable, since the device tokens are a collection with `delete`, not an array like
  // the two address lists.
  const list = (authtype: string, all: Iterable<string>) => [...all].map((authaddr) => ({ authtype, authaddr }))
  return [
    ...list('email', orgUser.registered_email),
    ...list('sms', orgUser.registered_phone),
    ...list('device', findAccount(call.data, orgUser)?.deviceTokens ?? []),
  ]
}

function removeSignIns(call: OrgCall): void {
  const orgUser = getManagedOrgUser(call)
  // Only `authaddr` counts, so one list can mix mail addresses, phone numbers and device tokens.
  // They are compared as sent, in the form in which `listSignIns` gives them.
  const removed = call.body(DeregistrationSchema).devices.map(({ authaddr }) => authaddr)
  const isKept = (address: string) => !removed.includes(address)
  const addresses = getAddresses(orgUser)
  // Holds for the caller's own record only, and must run before anything is removed. The length
  // test is needed because `some` is false for an empty list: without it, somebody with no address
  // at all could not remove a device.
  if (orgUser === call.orgUser && addresses.length > 0 && !addresses.some(isKept)) {
    refuseInPlainText(400, 'You cannot remove your last address. Add another one first.')
  }
  changeOrgUser(orgUser, {
    registered_email: orgUser.registered_email.filter(isKept),
    registered_phone: orgUser.registered_phone.filter(isKept),
  })
  // Each entry is tried as a token, addresses included. Without an account there is nothing to
  // delete.
  for (const token of removed) findAccount(call.data, orgUser)?.deviceTokens.delete(token)
}

export const contactRoutes = inOrg({
  'GET org-users/:userId/auth-tokens-info': listSignIns,
  'POST org-users/:userId/auth-tokens-info': removeSignIns,
  'POST org-users/:userId/registered-emails': (call) => register(call, 'email'),
  'DELETE org-users/:userId/registered-emails/:address': (call) => deregister(call, 'email'),
  'POST org-users/:userId/registered-phones': (call) => register(call, 'phone'),
  'DELETE org-users/:userId/registered-phones/:address': (call) => deregister(call, 'phone'),
})
