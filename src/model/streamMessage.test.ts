import { expect, it } from 'vitest'
import { aConversation, aFeedPost, anId, annId, anOrgUser, chatId, orgId } from '../../test/support/records'
import { getRefusedPlaces } from '../../test/support/refusals'
import { StreamMessageSchema } from './streamMessage'

const time = new Date(0)
const body = { notification_user_id: annId, muted: false, 'user-notifications-updated': null }
const related = {
  ...body,
  'conversation-and-related': { conversation: aConversation() },
  'author-org-user': anOrgUser(),
}
const groupAction = {
  ...body,
  org_id: orgId,
  org_name: 'Harbour Hotels',
  group_id: anId(1),
  group_name: 'Kitchen',
  action: 'add',
  action_user_id: annId,
  action_user_name: 'Ann',
  action_time: time,
  action_time_uuid: time,
}

function anActivity(tag: string) {
  const details = {
    conversation_id: chatId,
    conversation_creator_id: null,
    conversation_name: null,
    conversation_type: 'news-post',
    conversation_object_type: 'news-post',
    author_id: annId,
  }
  return {
    org_id: orgId,
    user_id: annId,
    conversation_id: chatId,
    message_id: null,
    notification_timeuuid: anId(2),
    notification_time: time,
    read: false,
    muted: false,
    has_badge: true,
    details: [tag, details],
  }
}

it.each([
  ['pong', {}, ''],
  ['pong', { message: null }, '1.message'],
  ['goodbye', {}, '(whole)'],
  ['message', related, ''],
  ['message', body, '1.conversation-and-related 1.author-org-user'],
  ['conversation-reactions', related, '1.feed-post 1.feed-tags'],
  ['conversation-reactions', { ...related, 'feed-post': aFeedPost(), 'feed-tags': ['news'] }, ''],
  ['conversation-deleted', { ...body, org_id: orgId, 'deleted-conversation-id': chatId }, ''],
  ['group-action', groupAction, ''],
  ['group-action', { ...groupAction, action_time_uuid: anId(3) }, ''],
  ['group-action', { ...groupAction, action: 'rename' }, '1.action'],
  ['user-activity-notifications-updated', [anActivity('conversation-created')], ''],
  ['user-activity-notifications-updated', [anActivity('reaction')], '1.0.details.1.reaction_tag'],
])('checks frame %#, tagged %s', (tag, payload, places) => {
  expect(getRefusedPlaces(StreamMessageSchema, [tag, payload])).toBe(places)
})
