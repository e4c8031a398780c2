// What an in-app notice says of a frame of the live stream.
import { getMessageMediaRefs } from '../../model/conversations/messageMedia'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import type { StreamMessage, StreamPayload } from '../../model/streamMessage'
import { takeStart, toLabel } from '../../model/text/display'

export interface NoticeLine {
  orgId: Uuid
  /** A change to a group has none. */
  conversationId?: Uuid
  /** It is about a poll itself, and not about a message in its discussion. */
  opensPoll?: boolean
  authorId: Uuid
  author: string
  text: string
}

/** More than fits on the line at any width. */
const longestText = 200

const mediaWords = { image: 'sent a picture', video: 'sent a video', document: 'sent a document' }

const groupActionWords = {
  create: 'created',
  update: 'changed',
  add: 'added members to',
  remove: 'removed members from',
  delete: 'deleted',
}

/** Undefined for a frame that raises no notice. */
export function describeNotice([tag, payload]: StreamMessage): NoticeLine | undefined {
  switch (tag) {
    case 'message':
      return describeMessage(payload)
    case 'conversation-created':
      return describeAction(payload, (name) => name || 'started a Tolk')
    case 'vote':
      return describeAction(payload, (name) => `voted in ${name || 'a poll'}`)
    case 'shift-swap-action':
      return describeAction(payload, () => 'updated a shift swap')
    case 'group-action':
      return {
        orgId: payload.org_id,
        authorId: payload.action_user_id,
        author: toLabel(payload.action_user_name) ?? '',
        text: `${groupActionWords[payload.action]} ${payload.group_name}`,
      }
    default:
      return undefined
  }
}

/** Edits and deletions arrive in the same kind of frame as new messages, but are no news. */
function describeMessage(payload: StreamPayload<'message'>): NoticeLine | undefined {
  const message = payload['conversation-message']
  if (!message || message.deleted || message.edited) return undefined
  const [media] = getMessageMediaRefs(message)
  const line = describeAction(payload, () => message.body?.trim() || (media ? mediaWords[media.type] : ''))
  return { ...line, opensPoll: false }
}

function describeAction(payload: StreamPayload<'vote'>, say: (conversationName: string | null) => string): NoticeLine {
  const { conversation } = payload['conversation-and-related']
  const author = payload['author-org-user']
  return {
    orgId: conversation.org_id,
    conversationId: conversation.id,
    opensPoll: conversation.type === 'poll',
    authorId: author.user_id,
    author: findDisplayName(author) ?? '',
    text: takeStart(say(conversation.name), longestText),
  }
}
