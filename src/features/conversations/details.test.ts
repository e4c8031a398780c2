import { expect, test } from 'vitest'
import { startInChat } from '../../../test/support/chat'
import { anId, anOrgUser, chatId, orgId } from '../../../test/support/records'
import { read } from '../../core/subscriptions'

test('the details say that their addressees failed to load, until another try has begun', () => {
  const story = startInChat([])
  story.send('conversations/push-conversation-details-view')
  story.take('get-conversation-participant')
  story.take('find-conversation-addressees').fail()
  expect(read('conversations/addressees-failed?')).toBe(true)

  story.send('conversations/fetch-shown-addressees', orgId)
  expect(read('conversations/addressees-failed?')).toBe(false)
  story.take('find-conversation-addressees').answer([])
  expect(read('conversations/sorted-addressees', chatId)).toEqual([])
})

test.each([
  ['a few addressees are in the order of their names', 3, [3, 2, 1]],
  ['a long list stays in its order while names arrive', 101, [1, 2, 3]],
])('%s', (_, count, expected) => {
  const story = startInChat([])
  const numbers = Array.from({ length: count }, (_, i) => i + 1)
  const ids = { org_id: orgId, conversation_id: chatId, conversation_type: 'group', addressee_type: 'user' } as const
  story.send('conversations/push-conversation-details-view')
  story.take('get-conversation-participant')
  story.take('find-conversation-addressees').answer(numbers.map((n) => ({ ...ids, addressee_id: anId(n) })))
  const people = [anOrgUser({ user_id: anId(1), name: 'Cara' }), anOrgUser({ user_id: anId(2), name: 'Ben' })]
  story.send('rx-org-users-in-org', orgId, [...people, anOrgUser({ user_id: anId(3), name: 'Ann' })])
  const shown = read('conversations/sorted-addressees', chatId)?.slice(0, 3)
  expect(shown).toEqual(expected.map((n) => ['user', anId(n)]))
})
