import { expect, test, vi } from 'vitest'
import { chat } from '../../../test/support/chat'
import { anId, anOrgUser, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { selectPart } from '../../core/subscriptions'
import { readOrg } from './readOrg'

test('what reads the people runs again when a person arrives, and not for a keystroke in a draft', () => {
  const story = startStory()
  const derive = vi.fn(() => readOrg('orgUsers')?.size)
  const countPeople = selectPart(derive)
  expect(countPeople()).toBe(2)

  story.send('messages/assoc-edit-message', ...chat, { body: 'a' })
  expect(countPeople()).toBe(2)
  expect(derive).toHaveBeenCalledOnce()

  story.send('rx-org-users-in-org', orgId, [anOrgUser({ user_id: anId(1) })])
  expect(countPeople()).toBe(3)
})
