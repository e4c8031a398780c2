import { expect, test } from 'vitest'
import { aGroup, anId, annId, anOrgUser, benId } from '../../../test/support/records'
import { permissionKeys as keys } from '../permissions/keys'
import { canStartGroupChat, canStartPrivateChat, isBroadcastOnly, isDisabled } from './reach'
import { canManageDevices, getInvitePermissions } from './rights'

const withRoles = (...roles: string[]) => anOrgUser({ auth_role: new Set(roles) })
const anywhere = { 'obj-entity': null, 'obj-attr': null, 'subj-anc-descs': null, 'invert?': false }
const denied = (key: string) => anOrgUser({ perms: new Set([{ deny: key, ...anywhere }]) })

test.each([
  ['YES', true],
  [' true ', true],
  ['y!', true],
  [true, true],
  ['no', false],
  ['1', false],
])('the attribute bco = %j makes an account broadcast-only: %s', (bco, expected) => {
  expect(isBroadcastOnly(anOrgUser({ attrs: { bco } }))).toBe(expected)
})

test.each([
  ['of 99', anOrgUser(), { user_count: 99 }, true],
  ['without a count', anOrgUser(), {}, true],
  ['of 100', anOrgUser(), { user_count: 100 }, false],
  ['of 100, with the extra right', withRoles(keys.createLargeConversations), { user_count: 100 }, true],
  ['that is disabled', anOrgUser(), { disabled: true }, false],
  ['without the right to address', denied(keys.conversationAddressing), {}, false],
  ['without the right to create', denied(keys.createGroupConversation), {}, false],
])('a chat with a group %s', (_, sender, group, expected) => {
  expect(canStartGroupChat(sender, aGroup(group))).toBe(expected)
})

test.each([
  ['a colleague', anOrgUser(), {}, true],
  ['an inactive account', anOrgUser(), { active: false }, false],
  ['a broadcast-only account', anOrgUser(), { feature: new Set(['bco']) }, false],
  ['a colleague, without the right to address', denied(keys.conversationAddressing), {}, false],
  ['oneself, without that right', denied(keys.conversationAddressing), { user_id: annId }, true],
])('a private chat with %s', (_, sender, person, expected) => {
  expect(canStartPrivateChat(sender, anOrgUser({ user_id: benId, ...person }))).toBe(expected)
})

test.each([
  [keys.manageAllUserDevices, {}, 'send resend view revoke'],
  [keys.manageUserInvites, {}, ''],
  [keys.manageUserInvites, { user_id: benId }, 'resend view'],
  [keys.manageNewUserDevices, { user_id: benId, onboarded: false }, 'send resend view revoke'],
  [keys.manageAllUserDevices, { user_id: benId, org_id: anId(1) }, ''],
  [keys.orgAdmin, { user_id: benId }, ''],
])('invitations by %s for %j', (role, person, expected) => {
  expect(getInvitePermissions(withRoles(role), anOrgUser(person)).join(' ')).toBe(expected)
})

test('an account is disabled unless it is active or its copy does not tell', () => {
  expect([{ active: false }, { active: null }, { active: true }, {}].map(isDisabled)).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test('the right to manage devices comes with a role or a rule', () => {
  const permitted = anOrgUser({ perms: new Set([{ permit: keys.manageAllUserDevices, ...anywhere }]) })
  const people = [withRoles(keys.manageAllUserDevices), permitted, withRoles(keys.manageNewUserDevices)]
  const of = (first_seen: Date | null) => people.map((person) => canManageDevices(person, { first_seen }))
  expect([of(new Date(0)), of(null)]).toEqual([
    [true, true, false],
    [true, true, true],
  ])
})
