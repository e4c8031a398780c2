// Conversations, the user's own part in them, and the feeds that list them.

import { FeedPostsReplySchema } from '../../model/api/feeds'
import { ConversationWithRelatedSchema } from '../../model/conversations/conversation'
import { ConversationParticipantSchema } from '../../model/conversations/participant'
import type { FeedTag } from '../../model/feeds/tags'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { each, one } from '../replies'
import { request } from '../transport'

type FeedQuery = {
  after?: string | undefined
  before?: string | undefined
  archived?: 'yes' | 'no' | 'both'
  sort?: 'last-message-time'
}

export const conversationOperations = {
  'get-conversations-in-org': ({ orgId, conversationIds }: { orgId: Uuid; conversationIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${orgId}/conversations`, { body: { 'conversation-ids': conversationIds } }).then(
      each(ConversationWithRelatedSchema),
    ),

  'record-last-seen-message-in-conversation': (ids: { orgId: Uuid; conversationId: Uuid; messageId: Uuid }) =>
    request('POST', path`orgs/${ids.orgId}/conversations/${ids.conversationId}/last-seen-messages`, {
      body: { 'message-id': ids.messageId },
    }).then(one(ConversationParticipantSchema)),

  'user-newsfeed': ({
    orgId,
    userId,
    feedTag,
    query,
  }: {
    orgId: Uuid
    userId: Uuid
    feedTag: FeedTag
    query: FeedQuery
  }) =>
    request('GET', path`orgs/${orgId}/org-users/${userId}/feed/${feedTag}`, { query }).then(one(FeedPostsReplySchema)),
}
