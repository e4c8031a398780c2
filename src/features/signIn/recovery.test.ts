import { expect, test } from 'vitest'
import { annId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'
import { parseRecoverLoginDetails } from '../../model/onboarding/recoverLogin'
import { initialAppDb } from '../../state/tree'

const info = { 'org-name': 'Ferries', 'employee-id': '1', surname: 'Lee' }
const chooseUser = 'mg-model.org-users.recover-login/choose-user'
const reply = { action: { 'recovery-action': chooseUser, 'user-info': { ...info, surname: 'lee' } }, message: 'Which?' }

test('the details are complete without a forename, and a copied id loses the signs that nobody sees', () => {
  expect(parseRecoverLoginDetails({ ...info, forename: ' ', 'employee-id': '\u200e1\u200b' })).toEqual(info)
  expect(parseRecoverLoginDetails({ ...info, 'employee-id': '\u200e' })).toBeUndefined()
})

test('a choice is sent once, and Retry sends the same again', () => {
  const { send, take } = startStory(initialAppDb)
  send('recover-login/submit-user-info', info)
  take('recover-login').answer(reply)
  send('recover-login/choose-user', { org_id: orgId, user_id: annId })
  send('recover-login/choose-user', { org_id: orgId, user_id: annId })
  const choice = take('recover-login')
  expect(choice.params).toEqual({
    'user-info': reply.action['user-info'],
    'user-choice': { 'org-id': orgId, 'user-id': annId },
  })
  choice.fail()
  expect(read('recover-login/key')).toBe('request-failed')

  send('recover-login/retry')
  const retry = take('recover-login')
  expect(retry.params).toEqual(choice.params)
  retry.answer(reply)
  expect(read('recover-login/key')).toBe(chooseUser)
})

test('a reply that comes after "Back to log in" is forgotten', () => {
  const { send, take } = startStory(initialAppDb)
  send('recover-login/submit-user-info', info)
  send('recover-login/go-back-to-login-view')
  take('recover-login').answer(reply)
  expect(read('recover-login/key')).toBe('collect-user-info')
})
