// The editor that group chats and polls share: how it begins, how it is changed, and when it may be saved.
import { Dict } from '../../core/dict'
import type { State } from '../../core/store'
import type { CoverImage } from '../../model/api/groupConversations'
import type { Conversation } from '../../model/conversations/conversation'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import type { Uuid } from '../../model/schema'
import type {
  ConversationEditor,
  EditedConversationAddressee,
  ExistingConversationEditor,
} from '../../state/org/conversationEditor'
import { findSelectedOrgState, type OrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { getAddressees, isRemoved } from './addressees'

const noAddressees = { addressees: [], addresseesIndex: Dict.empty<number>(), inflight: false }

export function newConversationEditor(clientId: Uuid, disableReplies: boolean): ConversationEditor {
  const conversation = {
    client_id: clientId,
    title: null,
    content: {},
    addressees: null,
    disable_replies: disableReplies,
  }
  return { ...noAddressees, activity: 'create', conversation, fetchedAddressees: true }
}

function findCoverImage({ conversation_pic_url: path, media_ref: refs }: Conversation): CoverImage | null {
  if (path) return { path }
  const image = refs?.find(({ type }) => type === 'image')
  if (!image) return null
  const { type, ...cover } = image
  return cover
}

export function conversationEditorFrom(conversation: Conversation): ExistingConversationEditor {
  return {
    ...noAddressees,
    activity: 'preview',
    id: conversation.id,
    orgId: conversation.org_id,
    creatorId: conversation.creator_id,
    retired: conversation.deleted_at_timeuuid !== null,
    conversation: {
      title: conversation.name?.trim() ? conversation.name : null,
      cover_image: findCoverImage(conversation),
      disable_replies: conversation.disable_replies === true,
    },
    fetchedAddressees: false,
    returnToPreview: true,
    previewSnapshot: null,
  }
}

export function findEditor(state: State): ConversationEditor | undefined {
  return findSelectedOrgState(state)?.conversationEditor ?? undefined
}

/** A new conversation has only its client id so far. */
export function getEditorId(editor: ConversationEditor): Uuid | null | undefined {
  return editor.activity === 'create' ? editor.conversation.client_id : editor.id
}

/** A preview is read-only, and a change made during a save would be lost when the save closes the editor. */
export function isChangeable(editor: ConversationEditor | null | undefined): editor is ConversationEditor {
  return !!editor && editor.activity !== 'preview' && !editor.inflight
}

export function updateEditor(state: State, change: (editor: ConversationEditor) => ConversationEditor): State {
  return updateSelectedOrgState(state, ({ conversationEditor: editor }) =>
    isChangeable(editor) ? { conversationEditor: change(editor) } : {},
  )
}

type EditedFields = Pick<ExistingConversationEditor['conversation'], 'title' | 'cover_image' | 'disable_replies'>

export function withConversationFields<Editor extends ConversationEditor>(
  editor: Editor,
  fields: EditedFields,
): Editor {
  return { ...editor, conversation: { ...editor.conversation, ...fields } }
}

/** The service may list the creator among the admins. The creator has a row of its own, and cannot be taken out. */
export function isOwner(editor: ConversationEditor, { id, role }: EditedConversationAddressee): boolean {
  return editor.activity !== 'create' && id === editor.creatorId && role === 'admin'
}

/** What the service keeps without a title may stay so: the name of a shift swap follows from the shift. */
const mayStayUntitled = (editor: ConversationEditor) =>
  editor.activity === 'edit' && !editor.previewSnapshot?.conversation.title

export function isReadyToSubmit(editor: OrgState['conversationEditor'] | undefined): boolean {
  if (!editor?.fetchedAddressees || !(editor.conversation.title || mayStayUntitled(editor))) return false
  const hasAddressees = getAddressees(editor).some((addressee) => !isRemoved(addressee))
  return hasAddressees && !isPlaceholderPath(editor.conversation.cover_image?.path)
}
