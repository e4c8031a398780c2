import { expect, test } from 'vitest'
import { aConversation, annId, aParticipant, benId, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'

test('a private conversation that is slow to open does not cover the page that was opened meanwhile', () => {
  const { send, take } = startStory(aSignedInState([]))
  send('show-private-conversation', orgId, annId, benId)
  send('set-view', 'orgs-view')
  take('create-private-conversation').answer({
    conversation: aConversation(),
    conversation_participant: aParticipant(),
  })
  expect(read('top-view')?.view).toBe('orgs-view')
})
