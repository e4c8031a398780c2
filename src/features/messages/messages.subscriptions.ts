// What the screen of a conversation reads, in the selected org.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import type { ReplyTo } from '../../model/conversations/message'
import { toQuote } from '../../model/conversations/quote'
import { canEditConversation } from '../../model/permissions/check'
import type { Uuid } from '../../model/schema'
import type { MentionSearch } from '../../state/mentionSuggestions'
import { commentsView } from '../../state/openConversation'
import { isEmptyDraft, isSendEnabled } from '../../state/org/composer'
import type { EditMessageDraft } from '../../state/org/drafts'
import {
  type EditingState,
  findMessage,
  type InflightMessage,
  type MessageTranslation,
  type UnsentEdit,
} from '../../state/org/messages'
import { readOrg } from '../../state/org/readOrg'
import type { ShowMessagesView } from '../../state/org/showMessagesView'
import { isOnPhone } from '../../state/platform'
import { isUnavailable } from '../../state/windowList/windowList'
import { canPost } from './posting'
import { findLastRead, type PlaceInTime } from './storedMessages'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversations/show-messages-view': () => ShowMessagesView | undefined
    'messages/showing-comments?': () => boolean
    /** A reply comes with a copy of what it answers, which its author can have changed. This is the message itself. */
    'messages/quoted-message': (conversationId: Uuid, messageId: Uuid) => ReplyTo | undefined
    'messages/translation': (messageId: Uuid) => MessageTranslation | undefined
    'conversations/org-conversation-inflight-messages': (conversationId: Uuid) => InflightMessage[] | undefined
    'conversations/auth-user-can-edit-conversation?': (conversationId: Uuid) => boolean
    'messages/can-post?': (conversationId: Uuid) => boolean
    /** The conversation is gone or retired, so it needs no composer, unless that holds something unsent. */
    'messages/closed?': (conversationId: Uuid) => boolean
    'messages/org-conversation-edit-message': (conversationId: Uuid) => EditMessageDraft | undefined
    'messages/org-conversation-edit-quoted-message': (conversationId: Uuid) => ReplyTo | null | undefined
    /** The composer holds a sent message, not a new one. */
    /** The text of a message that was deleted while it was being edited can only be sent anew. */
    'messages/send-verb': (conversationId: Uuid) => 'Update' | 'Send'
    /** Comments on a post may mention anybody, messages only those who take part. */
    'messages/mention-scope': (orgId: Uuid, conversationId: Uuid) => MentionSearch['scope']
    /** Whether Enter sends a message. A phone's keyboard breaks the line with it. */
    'send-on-return?': () => boolean
    'messages/can-send?': (conversationId: Uuid) => boolean
    'messages/org-conversation-editing-state': (conversationId: Uuid) => Partial<Record<Uuid, EditingState>> | undefined
    'messages/editing-state': (conversationId: Uuid, messageId: Uuid) => EditingState | undefined
    'messages/unsent-edit': (messageId: Uuid) => UnsentEdit | undefined
    /** The name of somebody else who is typing. */
    'messages/typing-name': (conversationId: Uuid) => string | undefined
    /** Undefined when no message was ever read. */
    'messages/last-read': (conversationId: Uuid) => PlaceInTime | undefined
    'scroll-to-latest/show?': (conversationId: Uuid) => boolean
  }
}

/** There are messages after the last one that the open conversation holds. */
function isBehind(conversationId: Uuid): boolean {
  const list = readOrg('conversationMessages')?.get(conversationId)?.windowList
  const rows = [readOrg('conversationsView'), readOrg('archivedConversationsView')].flatMap(
    (view) => view?.windowList.showing ?? [],
  )
  const latest = rows.find(({ id }) => id === conversationId)?.item.conversation_last_message_time
  const lastShown = list?.showing.at(-1)?.item.message_time
  if (!list || list.inFlight || lastShown === undefined) return false
  return !list.atEnd || (latest !== undefined && latest > lastShown)
}

defineSubscriptions({
  'conversations/show-messages-view': () => readOrg('showMessagesView'),
  'messages/showing-comments?': () => readOrg('showMessagesView')?.targetView === commentsView,
  'messages/quoted-message': (_, conversationId, messageId) => {
    const message = findMessage(readOrg('conversationMessages')?.get(conversationId), messageId)
    return message && toQuote(message)
  },
  'messages/translation': (_, messageId) => readOrg('messageTranslations')?.get(messageId),
  'conversations/org-conversation-inflight-messages': (_, id) => readOrg('conversationInflightMessages')?.get(id),

  'conversations/auth-user-can-edit-conversation?': (_, id) => {
    const [conversation, user] = [read('org-conversation', id), read('auth-org-user-profile')]
    const participant = read('conversations/conversation-participant', id)
    return conversation !== undefined && user !== undefined && canEditConversation(conversation, participant, user)
  },
  'send-on-return?': ({ state }) => !isOnPhone(state.platform),
  'messages/can-post?': ({ state }, id) => state.selectedOrgId !== null && canPost(state, state.selectedOrgId, id),

  'messages/closed?': (_, id) => {
    const list = readOrg('conversationMessages')?.get(id)?.windowList
    const isOver = !!read('org-conversation', id)?.deleted_at_timeuuid || (list !== undefined && isUnavailable(list))
    return isOver && isEmptyDraft(read('messages/org-conversation-edit-message', id))
  },

  'messages/org-conversation-edit-message': (_, id) => readOrg('conversationEditMessages')?.get(id),
  'messages/org-conversation-edit-quoted-message': (_, id) =>
    read('messages/org-conversation-edit-message', id)?.reply_to,
  'messages/send-verb': (_, id) =>
    read('messages/org-conversation-edit-message', id)?.id === undefined ? 'Send' : 'Update',
  'messages/mention-scope': (_, orgId, conversationId) => {
    const conversation = read('org-conversation', conversationId)
    return conversation && isTimelineAddressed(conversation)
      ? { entity: 'org', orgId }
      : { entity: 'conversation', orgId, conversationId }
  },
  'messages/can-send?': (_, id) =>
    read('messages/can-post?', id) && isSendEnabled(read('messages/org-conversation-edit-message', id)),
  'messages/org-conversation-editing-state': (_, id) =>
    readOrg('conversationMessageEditingState')?.get(id) ?? undefined,
  'messages/editing-state': (_, id, messageId) => read('messages/org-conversation-editing-state', id)?.[messageId],
  'messages/unsent-edit': (_, messageId) => readOrg('unsentEdits')?.get(messageId),

  'messages/typing-name': (_, id) => {
    const activities = readOrg('conversationActivityNotifications')?.get(id)
    const other = activities?.find(({ active_user_id }) => active_user_id !== read('auth-user-id'))
    return other && read('people/author', other.active_user_id).name
  },

  'messages/last-read': (_, id) =>
    findLastRead(readOrg('conversationMessages')?.get(id), read('conversations/conversation-participant', id)),

  'scroll-to-latest/show?': (_, id) => read('scroll-container/state')?.nearBottom === false || isBehind(id),
})
