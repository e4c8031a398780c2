// Who takes part in a conversation, and the user's own part in it: muted, archived, read how far.
import {
  ConversationParticipantMarkAsReadResponseSchema,
  type ConversationsByIdQuerySchema,
  type LastSeenMessageSchema,
  ParticipantCountReplySchema,
} from '../../model/api/conversations'
import {
  ConversationParticipantSchema,
  type ParticipantUpdate,
  ReaderSchema,
} from '../../model/conversations/participant'
import type { ConversationParticipantUberKey } from '../../model/entities/keys'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { acceptRefusal, each, eachReadable, one, oneOrNone } from '../replies'
import { request } from '../transport'
import { belowConversation, type InConversation, type InOrg, type OfMessage, slowReplyTimeoutMs } from './params'

type OfParticipant = InConversation & { userId: Uuid }

export const participantOperations = {
  /** The user's own participant records. */
  'get-participants-for-conversation-ids': ({ orgId, conversationIds }: InOrg & { conversationIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${orgId}/conversations/participants`, {
      body: { 'conversation-ids': conversationIds } satisfies Sendable<typeof ConversationsByIdQuerySchema>,
    }).then(eachReadable(ConversationParticipantSchema)),

  /** Undefined where the service has no record of the user's part, and says so by an empty reply or a refusal. */
  'get-conversation-participant': ({ userId, ...conversation }: OfParticipant) =>
    request('GET', belowConversation(conversation, path`participants/${userId}`))
      .then(oneOrNone(ConversationParticipantSchema))
      .catch(acceptRefusal),

  'upsert-conversation-participant': ({
    participant: body,
  }: {
    participant: ParticipantUpdate & ConversationParticipantUberKey
  }) =>
    request(
      'POST',
      path`orgs/${body.org_id}/conversations/${body.conversation_id}/participants/${body.participant_id}`,
      { body },
    ).then(one(ConversationParticipantSchema)),

  'mark-conversation-as-read': ({ userId, ...conversation }: OfParticipant) =>
    request('PUT', belowConversation(conversation, path`participants/${userId}/read`), {
      body: 'true',
      contentType: 'text/plain',
    }).then(one(ConversationParticipantMarkAsReadResponseSchema)),

  'record-last-seen-message-in-conversation': ({ messageId, ...conversation }: OfMessage) =>
    request('POST', belowConversation(conversation, path`last-seen-messages`), {
      body: { 'message-id': messageId } satisfies Sendable<typeof LastSeenMessageSchema>,
    }).then(one(ConversationParticipantSchema)),

  'get-conversation-participants': ({
    q = '',
    limit,
    ...conversation
  }: InConversation & { q?: string; limit?: number }) =>
    request('GET', belowConversation(conversation, path`participants`), {
      query: q === '' && limit === undefined ? {} : { q, limit },
    }).then(each(ConversationParticipantSchema)),

  'conversation-participant-org-users': (conversation: InConversation) =>
    request('GET', belowConversation(conversation, path`participant-org-users`), {
      timeout: slowReplyTimeoutMs,
    }).then(each(ReaderSchema)),

  'find-conversation-participant-count': (conversation: InConversation) =>
    request('GET', belowConversation(conversation, path`participant-count`))
      .then(one(ParticipantCountReplySchema))
      .then((reply) => reply?.count ?? 0),

  'find-conversation-participants-usernames': (conversation: InConversation) =>
    request('GET', belowConversation(conversation, path`usernames`)),
}
