// What is being written: one draft for each conversation.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import { MediaRefSchema } from '../../model/conversations/mediaRef'
import { MessageInputSchema, ReplyToSchema } from '../../model/conversations/message'
import { extend } from '../../model/derive'
import { closedRecord, dictOf, type Fields, type Infer, integer, string, type Uuid, uuid } from '../../model/schema'
import { savedAs, unsaved } from '../spelling'
import { MultiImageUploadSchema } from './uploads'

/** With an `id` it edits the sent message of that id. */
export const EditMessageDraftSchema = extend(MessageInputSchema, {
  media_ref: v.nullish(v.array(MediaRefSchema)),
  multiImageUpload: savedAs('multi-image-upload', MultiImageUploadSchema),
})
export type EditMessageDraft = Infer<typeof EditMessageDraftSchema>

export const draftBranches = {
  conversationEditMessages: dictOf(uuid, EditMessageDraftSchema),
  /** What was being written when another message was put into the composer, the latest last. */
  draftsSetAside: unsaved(dictOf(uuid, v.array(EditMessageDraftSchema)), Dict.empty()),
  editMessageForm: closedRecord({
    message_pic_url: v.nullable(string),
    message_video_url: v.nullable(string),
    /** A chosen suggestion that the text field has yet to take over. */
    setMention: v.nullable(
      closedRecord({ value: string, selectionRange: v.optional(v.strictTuple([integer, integer])) }),
    ),
    replyTo: v.nullish(ReplyToSchema),
  }),
}

export const defaultDraftBranches: Fields<typeof draftBranches> = {
  conversationEditMessages: Dict.empty(),
  draftsSetAside: Dict.empty(),
  editMessageForm: { message_pic_url: null, message_video_url: null, setMention: null },
}

export function newEditMessage(clientId: Uuid): EditMessageDraft {
  return {
    client_id: clientId,
    body: '',
    message_pic_url: null,
    message_video_url: null,
    media_ref: [],
    multiImageUpload: { libraryImages: [] },
  }
}
