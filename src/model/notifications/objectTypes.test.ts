import { expect, it } from 'vitest'
import { anId } from '../../../test/support/records'
import { getConversationNotificationType, getObjectTypeGroup } from './objectTypes'

it.each([
  [{ type: 'announcement' }, true, 'announcement'],
  [{ type: 'news-post' }, true, 'news-post'],
  [{ type: 'group', timeline_ids: [anId(1)] }, false, 'news-post'],
  [{ type: 'group' }, false, 'conversation'],
  [{ type: 'private' }, true, 'conversation-throttled'],
])('counts %j (throttled: %s) as %s', (conversation, isThrottled, objectType) => {
  expect(getConversationNotificationType(conversation, isThrottled)).toBe(objectType)
})

it('sums throttled counts with those of the conversation, and those of groups never', () => {
  expect(getObjectTypeGroup('conversation-throttled')).toEqual(['conversation', 'conversation-throttled'])
  expect(() => getObjectTypeGroup('group')).toThrow('unknown object-type')
})
