// What an entry says: who did what and where, as a run of words, quotations and signs.
import type { ActivityDetails } from '../../model/notifications/activity'
import type { Uuid } from '../../model/schema'

/** `name` is where it happened and `body` what was written there. Both are other people's text. */
export type Phrase =
  | string
  | { name: string }
  | { body: string }
  | { reaction: string }
  | { camera: true }
  /** Its name changes with its state. The entry holds the one of that time. */
  | { swap: { id: Uuid; given: string | null } }

type About = ActivityDetails[1]
type AboutMessage = Extract<ActivityDetails, ['message', unknown]>[1]

const camera = { camera: true } as const

export function describeActivity([tag, about]: ActivityDetails, viewerId: Uuid | null | undefined): Phrase[] {
  switch (tag) {
    case 'conversation-created':
      return ['Mentioned you in their post:', isPicturePost(about) ? camera : quoteName(about)]
    case 'reaction': {
      const post = isPicturePost(about) ? ['Reacted to your', camera] : ['Reacted to:', quoteName(about)]
      return [...post, { reaction: about.reaction_tag }]
    }
    case 'message-reaction':
      return ['Reacted to your', ...describeComment(about), { reaction: about.reaction_tag }, ...quoteBody(about)]
    case 'message':
      return [...describeMessage(about, viewerId), ...quoteBody(about)]
  }
}

function describeMessage(about: AboutMessage, viewerId: Uuid | null | undefined): Phrase[] {
  const repliedTo = about.message_reply_to
  const place = hasText(about.conversation_name) ? quoteName(about) : { name: describeKind(about) }
  if (repliedTo && repliedTo.author_id === viewerId) return ['Replied to you in', place]

  const isPicture = isPictureMessage(about)
  if (isPicturePost(about) && !repliedTo) {
    return isPicture ? ['Replied to your', camera, 'with a', camera] : ['Commented on your', camera]
  }
  return isPicture ? ['Posted a', camera, 'to:', place] : ['Commented on:', place]
}

function describeComment(about: AboutMessage): Phrase[] {
  if (isPictureMessage(about)) return [camera]
  return about.message_media_ref?.length ? [camera, 'and comment'] : ['comment']
}

function describeKind({ conversation_type: type, conversation_object_type: objectType }: About): string {
  if (type === 'private') return 'a private conversation'
  if (objectType === 'news-post') return 'a news post'
  if (type === 'group') return 'a conversation'
  return type === 'poll' ? 'a poll' : 'a message'
}

const quoteName = ({ conversation_id: id, conversation_name: given, conversation_type: type }: About): Phrase =>
  type === 'shiftswap' ? { swap: { id, given } } : { name: given ?? '' }
const quoteBody = ({ message_body: body }: AboutMessage): Phrase[] => (hasText(body) ? [{ body }] : [])

const isPicturePost = (about: About) => !hasText(about.conversation_name) && !!about.conversation_media_ref?.length
const isPictureMessage = (about: AboutMessage) => !hasText(about.message_body) && !!about.message_media_ref?.length
const hasText = (text: string | null): text is string => /\S/.test(text ?? '')
