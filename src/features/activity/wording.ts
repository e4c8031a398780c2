// What an entry says: who did what and where, as a run of words, quotations and signs.
import type { ActivityDetails } from '../../model/notifications/activity'
import type { Uuid } from '../../model/schema'

/** `name` is where it happened and `body` what was written there. Both are other people's text. */
export type Phrase = string | { name: string } | { body: string } | { reaction: string } | { camera: true }

type About = ActivityDetails[1]
type AboutMessage = Extract<ActivityDetails, ['message', unknown]>[1]

const camera = { camera: true } as const

const isBlank = (text: string | null) => !/\S/.test(text ?? '')
const isMediaOnly = (text: string | null, media: readonly unknown[] | null | undefined) =>
  isBlank(text) && !!media?.length
const isPicturePost = (about: About) => isMediaOnly(about.conversation_name, about.conversation_media_ref)
/** A reply is told by the kind of place it stands in, also where that is a picture. */
const isNamedByPicture = (about: AboutMessage) => isPicturePost(about) && !about.message_reply_to
const isPictureMessage = (about: AboutMessage) => isMediaOnly(about.message_body, about.message_media_ref)

const quoteName = (about: About): Phrase => (isPicturePost(about) ? camera : { name: about.conversation_name ?? '' })
const quoteBody = ({ message_body: body }: AboutMessage): Phrase[] => (body && !isBlank(body) ? [{ body }] : [])

export function describeActivity([tag, about]: ActivityDetails, viewerId: Uuid | null | undefined): Phrase[] {
  switch (tag) {
    case 'conversation-created':
      return ['Mentioned you in their post:', quoteName(about)]
    case 'message':
      return [...describeAction(about, viewerId), describeSource(about), ...quoteBody(about)]
    case 'message-reaction':
      return ['Reacted to your', ...describeComment(about), { reaction: about.reaction_tag }, ...quoteBody(about)]
    case 'reaction':
      return [
        isPicturePost(about) ? 'Reacted to your' : 'Reacted to:',
        quoteName(about),
        { reaction: about.reaction_tag },
      ]
  }
}

function describeAction(about: AboutMessage, viewerId: Uuid | null | undefined): Phrase[] {
  if (about.message_reply_to && about.message_reply_to.author_id === viewerId) return ['Replied to you in']
  if (!isPictureMessage(about)) return [isNamedByPicture(about) ? 'Commented on your' : 'Commented on:']
  return isNamedByPicture(about) ? ['Replied to your', camera, 'with a'] : ['Posted a', camera, 'to:']
}

function describeSource(about: AboutMessage): Phrase {
  const hasNoName = isBlank(about.conversation_name) && !isNamedByPicture(about)
  return hasNoName ? { name: describeKind(about) } : quoteName(about)
}

function describeKind({ conversation_type: type, conversation_object_type: objectType }: About): string {
  if (type === 'private') return 'a private conversation'
  if (objectType === 'news-post') return 'a news post'
  if (type === 'group') return 'a conversation'
  return type === 'poll' ? 'a poll' : 'a message'
}

function describeComment(about: AboutMessage): Phrase[] {
  if (isPictureMessage(about)) return [camera]
  return about.message_media_ref?.length ? [camera, 'and comment'] : ['comment']
}
