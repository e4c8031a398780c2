import { expect, test } from 'vitest'
import { RecoveryReplySchema } from '../../src/model/onboarding/recoverLogin'
import { OrgUserSchema } from '../../src/model/people/orgUser'
import { AuthTokenSchema, LoginResultSchema } from '../../src/model/people/user'
import { string } from '../../src/model/schema'
import { expectToFit, signInAs } from '../../test/support/standIn'
import { orgPath, withStandIn } from '../fixture'
import { listenOnFreePort } from '../listen'
import { orgIds, userIds } from '../seed/ids'

const { getUrl, control, signIn, listen } = withStandIn()

test.each([
  [' Ann@Example.org', 'tolvar', true, 'password-ok'],
  ['ann@example.org', 'Tolvar', true, 'password-fail-email-sent'],
  ['ann@example.org', null, true, 'no-password-email-sent'],
  ['1002', 'tolvar', true, 'password-ok'],
  ['+47 555 01 234', null, false, 'no-user-for-phone'],
  ['amara@example.org', 'tolvar', false, 'no-user-email-sent'],
])('%s with the password %s: found is %s, and the status %s', async (email, password, found, status) => {
  const verified = await fetch(`${getUrl()}/api/verify-email?email=${encodeURIComponent(email)}`)
  expect(await verified.json()).toMatchObject({ found })

  const response = await fetch(`${getUrl()}/api/unified-login`, {
    method: 'POST',
    body: JSON.stringify({ email, password }),
  })
  const result = expectToFit(LoginResultSchema, await response.json())
  expect([response.status, result['login-status'], 'auth-user' in result]).toEqual([
    200,
    status,
    status === 'password-ok',
  ])
})

test('the password is a setting', async () => {
  const { url, close } = await listenOnFreePort({ password: 'open sesame' })
  await expect(signInAs(url, 'ben')).rejects.toThrow('password-fail')
  await expect(signInAs(url, 'ben', { password: 'open sesame' })).resolves.toBeDefined()
  await close()
})

test('signing out ends that sign-in with its sockets and its device, and no other', async () => {
  const [phone, desk] = [await signIn('ann'), await signIn('ann')]
  const [phoneStream, deskStream] = [await listen(phone), await listen(desk)]
  const device = { 'device-token': 'push-1', 'device-type': 'ios' }
  expect(await phone.call(string, 'POST', `users/${phone.id}/devices`, device)).toBe('push-1')
  expect(await phone.call(AuthTokenSchema, 'POST', 'retrieve-user', device)).toMatchObject({ 'has-device-token': true })

  await phone.request('POST', 'logout', device)

  await phoneStream.closed
  expect((await phone.request('POST', 'retrieve-user', {})).status).toBe(401)
  await expect(listen(phone)).rejects.toThrow('401')
  expect(await deskStream.takeFrames()).toEqual([])
  expect(await desk.call(AuthTokenSchema, 'POST', 'retrieve-user', device)).toMatchObject({
    token: desk.token,
    'has-device-token': false,
  })
})

test('a newcomer accepts the terms and picks a name and a password, but no role', async () => {
  const dan = await signIn('dan')
  const save = (fields: object) =>
    dan.call(OrgUserSchema, 'POST', `${orgPath}/org-users/${dan.id}`, {
      org_id: orgIds.ferries,
      user_id: dan.id,
      ...fields,
    })
  expect(await save({})).toMatchObject({ tandcs_accepted: null, onboarded: false })

  const now = new Date()
  await save({ tandcs_accepted: now, auth_role: ['org-admin'] })
  const saved = await save({ name: 'Daniel Novák', password: 'dry socks', password_confirmation: 'dry socks' })

  expect(saved).toMatchObject({ tandcs_accepted: now, auth_role: new Set(), sort_name: 'daniel novak' })
  expect(saved).not.toHaveProperty('password')
  await expect(signInAs(getUrl(), 'dan', { password: 'dry socks' })).resolves.toBeDefined()
  await expect(save({ mute: null })).rejects.toThrow('400')
  await expect(save({ password: 'one', password_confirmation: 'other' })).rejects.toThrow('400')
})

const postOpenly = (path: string, body: object, token?: string) =>
  fetch(`${getUrl()}/api/${path}`, {
    method: 'POST',
    headers: token ? { Authorization: `Token ${token}` } : {},
    body: JSON.stringify(body),
  })

test('a newly registered number gets a link that signs in, and nobody else can register it', async () => {
  const [ben, cara] = [await signIn('ben'), await signIn('cara')]
  const getPath = (userId: string) => `${orgPath}/org-users/${userId}/registered-phones`
  const registration = { phone: '+47 555 01 234', 'contact-back?': false }
  await ben.request('POST', getPath(ben.id), registration)

  await postOpenly('unified-login', { email: '+4755501234', password: null })

  const mails = await control().getMails()
  expect(mails).toMatchObject([{ to: '+4755501234' }])
  const retrieved = await postOpenly('retrieve-user', {}, mails[0]?.link?.split('t=')[1])
  expect(await retrieved.json()).toMatchObject({ id: ben.id })

  const taken = await cara.request('POST', getPath(cara.id), registration)
  expect([taken.status, (await taken.json())[0]]).toEqual([409, 'org-users/registered-phone-not-unique'])
  expect(await ben.call(OrgUserSchema, 'DELETE', `${getPath(ben.id)}/%2B4755501234`)).toMatchObject({
    registered_phone: [],
  })
})

test.each([
  ['skarvik', '1001', undefined, 'send-invite', ['ann@example.org']],
  ['Skarvik Ferries', '1002', undefined, 'collect-contact-info', []],
  ['The boats', '1001', undefined, 'choose-user', []],
  ['The boats', '1001', { 'org-id': orgIds.museum, 'user-id': userIds.ann }, 'send-invite', ['ann@example.org']],
])('Lindqvist of "%s" with the staff id %s and the choice %j: %s', async (org, staffId, choice, action, receivers) => {
  const info = { 'org-name': org, 'employee-id': staffId, surname: 'lindqvist' }
  const response = await postOpenly('recover-login', { 'user-info': info, 'user-choice': choice })

  const reply = expectToFit(RecoveryReplySchema, await response.json())
  expect(reply.action['recovery-action']).toBe(`mg-model.org-users.recover-login/${action}`)
  expect(JSON.stringify(reply)).not.toContain('@example.org')
  expect((await control().getMails()).map(({ to }) => to)).toEqual(receivers)
})
