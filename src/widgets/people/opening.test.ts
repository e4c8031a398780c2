import { expect, test } from 'vitest'
import { aConversation, anId, annId, aParticipant, benId, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { onEffect } from '../../core/events'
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

test('opening a group asks the service to clear its badge, also when that counts a single thing', () => {
  const { send } = startStory()
  const cleared: unknown[] = []
  onEffect('api', ({ params }) => cleared.push(params))
  const group = { org_id: orgId, object_type: 'group', object_id: anId(1) }
  send('user-notifications-updated', [{ ...group, notification_user_id: annId, notification_count: 1 }])
  send('people/open-group', anId(1))
  expect(cleared).toMatchObject([{ objectType: 'group', objectId: anId(1) }])
})
