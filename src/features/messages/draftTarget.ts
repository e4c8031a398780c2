// A conversation's draft as a target of uploads.
import type { Uuid } from '../../model/schema'
import { getDraftAttachments } from '../../state/org/composer'
import { type EditMessageDraft, newEditMessage } from '../../state/org/drafts'
import { type Attachments, defineAttachmentTarget } from '../../state/uploadTargets'

declare module '../../state/uploadTargets' {
  interface AttachmentTargets {
    'message-draft': [conversationId: Uuid]
  }
}

function withAttachments(draft: EditMessageDraft, { refs, libraryImages }: Attachments): EditMessageDraft {
  return { ...draft, media_ref: refs, multiImageUpload: { libraryImages } }
}

defineAttachmentTarget('message-draft', {
  read: (org, [, , conversationId]) => getDraftAttachments(org.conversationEditMessages.get(conversationId)),

  write({ conversationEditMessages: drafts }, [, , conversationId], attachments, newId) {
    const draft = withAttachments(drafts.get(conversationId) ?? newEditMessage(newId()), attachments)
    return { conversationEditMessages: drafts.set(conversationId, draft) }
  },

  updateSetAside({ draftsSetAside }, [, , conversationId], change) {
    const update = (draft: EditMessageDraft) => withAttachments(draft, change(getDraftAttachments(draft)))
    return { draftsSetAside: draftsSetAside.set(conversationId, draftsSetAside.get(conversationId)?.map(update)) }
  },
})
