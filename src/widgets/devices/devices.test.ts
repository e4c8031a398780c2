import { expect, test } from 'vitest'
import { anId, anOrgUser, benId, orgId } from '../../../test/support/records'
import { aStateWithRoles, startStory } from '../../../test/support/story'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import { permissionKeys } from '../../model/permissions/keys'

const operation = 'auth-org-user-register-email-address'

function startRegistering() {
  const story = startStory(aStateWithRoles(permissionKeys.manageAllUserDevices))
  story.send('manage-devices/manage-devices', benId)
  story.take('registered-auth-tokens').answer([])
  story.send('manage-devices/set-input', orgId, benId, 'email', ' ben@ example.org')
  story.send('manage-devices/register', orgId, benId, 'email')
  return story
}

test('an address is sent once, and can be sent again after a conflict that cannot be read', () => {
  const { send, take } = startRegistering()
  send('manage-devices/register', orgId, benId, 'email')
  take(operation).fail({ kind: 'http', status: 409, statusText: '', headers: {}, responseJson: {} })
  expect(getState().warnings).toHaveLength(1)
  send('manage-devices/register', orgId, benId, 'email')
  const again = take(operation)
  expect(again.params.email).toBe('ben@example.org')
  again.answer(['ok', anOrgUser({ user_id: benId }), 'ben@example.org'])
  take('registered-auth-tokens').answer([{ authtype: 'email', authaddr: 'ben@example.org' }])
  expect(read('manage-devices/view')).toMatchObject({ emailInput: null, authTokensInfo: [{ authtype: 'email' }] })
})

test('an address that was added without a reply goes from the field to the list', () => {
  const { take } = startRegistering()
  take(operation).fail()
  const added = { authtype: 'email', authaddr: 'ben@example.org' } as const
  take('registered-auth-tokens').answer([added])
  expect(read('manage-devices/view')).toMatchObject({ emailInput: null, authTokensInfo: [added] })
})

test("what came of one person's address is not told on the next person's page", () => {
  const { send, take } = startRegistering()
  send('manage-devices/manage-devices', anId(7))
  take('registered-auth-tokens').answer([])
  take(operation).answer(['ok', anOrgUser({ user_id: benId }), 'ben@example.org'])
  expect(read('manage-devices/view')).toMatchObject({ userId: anId(7), lastEmailResponse: null })
})
