import { expect, test } from 'vitest'
import { startInChat } from '../../../test/support/chat'
import { chatId, orgId } from '../../../test/support/records'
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
