import { expect, onTestFinished, test } from 'vitest'
import { anId, benId, orgId } from '../../../test/support/records'
import { notFound, serverError, startStory } from '../../../test/support/story'
import { fill, onEffect, type Template } from '../../core/events'
import { setLogLevel, setLogWriter } from '../../core/log'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { ApiFailure } from '../../model/api/failure'
import type { Invite } from '../../model/onboarding/invite'
import { findInviteMenu } from './invitations'

const invite: Invite = {
  id: anId(1),
  org_id: orgId,
  user_id: benId,
  authtype: 'sms',
  authaddr: '+447700900123',
  status: 'notsent',
  created_at: new Date(),
  created_by_user_id: null,
  external_uid: null,
}

test('a refused number stays in the field, an undelivered one moves to the list, and neither is logged', () => {
  const { send, take } = startStory()
  const logged: unknown[] = []
  setLogLevel('debug')
  onTestFinished(() => setLogLevel('info'))
  setLogWriter((_, parts) => logged.push(parts))
  send('manage-invites/manage-invites', benId)
  take('list-org-user-invites').answer(['ok', { invites: [] }])
  send('manage-invites/assoc-in-view', orgId, benId, 'countryCode', 'NO')
  send('manage-invites/select-tab', orgId, benId, 'email')
  send('manage-invites/select-tab', orgId, benId, 'phone')
  send('manage-invites/assoc-in-view', orgId, benId, 'input', '07700 900123')
  send('manage-invites/send-invite', orgId, benId)
  send('manage-invites/send-invite', orgId, benId)
  const [call, authaddr] = [take('send-invite'), { 'country-code': 'GB', phone: '07700900123' }]
  expect(call.params).toMatchObject({ authtype: 'sms', authaddr })
  call.answer(['onboarding/invalid-authaddr', { authtype: 'sms', authaddr }])

  send('manage-invites/send-invite', orgId, benId)
  take('send-invite').answer(['onboarding/send-failure', { invite }])
  expect(read('manage-invites/view')).toMatchObject({ input: null, invites: [invite] })
  expect(getState().warnings?.map(({ message }) => message)).toEqual([
    'The phone number ‘07700900123’ is not valid!',
    expect.stringContaining('Failed to send invite to ‘+447700900123’'),
  ])
  expect(JSON.stringify(logged)).toContain('manage-invites/send-invite')
  expect(JSON.stringify(logged)).not.toContain('900123')
})

test.each([true, false])('a Send without a reply is sent again only if it did not arrive: %s', (hasArrived) => {
  const { send, take } = startStory()
  send('manage-invites/manage-invites', benId)
  take('list-org-user-invites').answer(['ok', { invites: [] }])
  send('manage-invites/assoc-in-view', orgId, benId, 'input', '07700900123')
  send('manage-invites/send-invite', orgId, benId)
  take('send-invite').fail()
  // A refused look at the list, as when the sign-in has expired, says nothing about the invitation.
  for (let looks = 0; looks < 2; looks++) {
    send('manage-invites/send-invite', orgId, benId)
    take('list-org-user-invites').fail(notFound)
  }
  send('manage-invites/send-invite', orgId, benId)
  take('list-org-user-invites').answer(['ok', { invites: hasArrived ? [invite] : [] }])
  if (!hasArrived) take('send-invite').answer(['ok', { invite }])
  expect(read('manage-invites/view')).toMatchObject({ input: null, invites: [invite], isSending: false })
  expect(getState().warnings?.at(-1)?.message).toBe('Invite sent')
})

test('after a Send without a reply, the same number in another country is another one', () => {
  const { send, take } = startStory()
  send('manage-invites/manage-invites', benId)
  take('list-org-user-invites').answer(['ok', { invites: [] }])
  send('manage-invites/assoc-in-view', orgId, benId, 'input', '40000002')
  send('manage-invites/send-invite', orgId, benId)
  take('send-invite').fail()
  send('manage-invites/assoc-in-view', orgId, benId, 'countryCode', 'NO')
  send('manage-invites/send-invite', orgId, benId)
  expect(take('send-invite').params).toMatchObject({ authaddr: { 'country-code': 'NO', phone: '40000002' } })
})

test('an address that is typed while a lost Send is looked for is neither sent half-typed nor dropped', () => {
  const { send, take } = startStory()
  const type = (text: string) => send('manage-invites/assoc-in-view', orgId, benId, 'input', text)
  send('manage-invites/manage-invites', benId)
  take('list-org-user-invites').answer(['ok', { invites: [] }])
  type('0770')
  send('manage-invites/send-invite', orgId, benId)
  take('send-invite').fail()
  send('manage-invites/send-invite', orgId, benId)
  type('07')
  take('list-org-user-invites').answer(['ok', { invites: [] }])
  expect(read('manage-invites/view')).toMatchObject({ input: '07', isSending: false })
})

test('an invitation that was revoked without a reply no longer stands as open', () => {
  const { send, take } = startStory()
  send('manage-invites/manage-invites', benId)
  take('list-org-user-invites').answer(['ok', { invites: [invite] }])
  send('manage-invites/cancel-invite', orgId, invite.id)
  take('reject-invite').fail()
  take('list-org-user-invites').answer(['ok', { invites: [{ ...invite, status: 'cancelled' }] }])
  expect(read('manage-invites/view')?.invites).toMatchObject([{ status: 'cancelled' }])
})

test('the list of a person who is no longer shown is ignored', () => {
  const { send, take } = startStory()
  send('manage-invites/manage-invites', benId)
  send('manage-invites/manage-invites', anId(7))
  take('list-org-user-invites').answer(['ok', { invites: [invite] }])
  take('list-org-user-invites').fail()
  expect(read('manage-invites/view')).toMatchObject({ invites: [], status: 'failed' })
})

test('a colleague is invited by e-mail once in half an hour, or again after a failure', () => {
  const { send, wait } = startStory()
  const fails: (Template<ApiFailure> | undefined)[] = []
  const sent: unknown[] = []
  onEffect('api', ({ fail, params }) => {
    fails.push(fail as Template<ApiFailure>)
    sent.push(params)
  })
  const request = { org: orgId, inviteeEmail: 'ben@example.org', inviteeId: benId, sentBy: 'a tab' }
  const invite = () => send('send-email-invite', request)
  invite()
  expect(sent).toMatchObject([{ org: orgId, 'invitee-email': 'ben@example.org', 'sent-by': 'a tab' }])
  invite()
  expect([fails.length, read('org-user-disabled-invite', benId)]).toEqual([1, true])
  send(...fill(fails[0] as Template<ApiFailure>, serverError))
  wait(60_000)
  invite()
  wait(29 * 60_000)
  invite()
  expect([fails.length, getState().warnings]).toEqual([2, []])
  wait(60_000)
  invite()
  expect(fails).toHaveLength(3)
})

test.each([
  ['created', ['resend', 'revoke'], 'resend-or-revoke-invite'],
  ['notsent', ['resend'], 'resend-invite'],
  ['accepted', ['resend', 'revoke'], 'resend-invite'],
  ['created', ['revoke'], undefined],
  ['cancelled', ['resend', 'revoke'], undefined],
] as const)('an invitation that is %s, with the rights %j, opens %s', (status, rights, menu) => {
  expect(findInviteMenu(status, rights)).toBe(menu)
})
