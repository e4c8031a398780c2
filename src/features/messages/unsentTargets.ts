// Messages and edits that wait for their pictures from a phone's library, as targets of uploads.
import type { Uuid } from '../../model/schema'
import type { WrittenMessage } from '../../state/org/messages'
import { type Attachments, defineAttachmentTarget } from '../../state/uploadTargets'
import { changeInflight, findInflight } from './inFlight'

declare module '../../state/uploadTargets' {
  interface AttachmentTargets {
    'unsent-message': [conversationId: Uuid, clientId: Uuid]
    'unsent-edit': [conversationId: Uuid, messageId: Uuid]
  }
}

const getPictures = (message?: WrittenMessage) => ({ refs: [], libraryImages: [], ...message?.multiImageUpload })

function withPictures<Message extends WrittenMessage>(message: Message, { libraryImages }: Attachments): Message {
  return { ...message, multiImageUpload: { libraryImages } }
}

defineAttachmentTarget('unsent-message', {
  read: (org, [, , conversationId, clientId]) => getPictures(findInflight(org, conversationId, clientId)?.message),
  write: (org, [, , conversationId, clientId], pictures) =>
    changeInflight(org, conversationId, clientId, (one) => ({ ...one, message: withPictures(one.message, pictures) })),
  onPicturesSettled: (_, [, ...which], failure) =>
    failure ? ['messages/rx-fail-send-message', ...which, failure] : ['messages/send-message', ...which],
})

defineAttachmentTarget('unsent-edit', {
  read: (org, [, , , messageId]) => getPictures(org.unsentEdits.get(messageId)),
  write({ unsentEdits }, [, , , messageId], pictures) {
    const edit = unsentEdits.get(messageId)
    return { unsentEdits: unsentEdits.set(messageId, edit && withPictures(edit, pictures)) }
  },
  onPicturesSettled({ unsentEdits }, [, orgId, conversationId, messageId], failure) {
    const edit = unsentEdits.get(messageId)
    if (!failure || !edit) return ['messages/send-edit-message', orgId, conversationId, messageId]
    return ['messages/rx-fail-send-edit-message', orgId, conversationId, edit, failure]
  },
})
