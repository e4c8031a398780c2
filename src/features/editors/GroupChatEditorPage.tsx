// The page on which a group chat is created, looked at and changed.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ConversationEditor } from '../../state/org/conversationEditor'
import { TextField } from '../../ui/fields/TextField'
import { SettingsGroup } from '../../ui/SettingsRow'
import { TimeLabel } from '../../ui/TimeLabel'
import { SwapName } from '../../widgets/conversation/SwapName'
import { Markup } from '../../widgets/markup/Markup'
import { Picture } from '../../widgets/media/Picture'
import { PictureUploader } from '../../widgets/media/PictureUploader'
import { ZoomablePicture } from '../../widgets/media/ZoomablePicture'
import { DisplayName } from '../../widgets/people/DisplayName'
import { ConversationEditorFrame } from './ConversationEditorFrame'
import { RepliesRow } from './ParameterRow'

const maxTitleLength = 50

export function GroupChatEditorPage() {
  const orgId = useSubscription('selected-org-id')
  const editor = useSubscription('conversation-editor')
  const canSave = useSubscription('conversation-editor/ready-to-submit?')
  if (!editor || !orgId) return null
  const cover = editor.conversation.cover_image
  return (
    <ConversationEditorFrame
      editor={editor}
      subject="Group Conversation"
      canSave={canSave}
      onSave={() => dispatch('group-chat-editor/save!')}
    >
      <SettingsGroup>
        <div className="field-line">
          {editor.activity !== 'preview' ? (
            <PictureUploader target={['conversation-cover', orgId]} />
          ) : cover ? (
            <ZoomablePicture path={cover.path} label="Cover image" />
          ) : (
            <Picture path={null} icon="group" isGroup />
          )}
          <Title editor={editor} />
        </div>
        <Origin editor={editor} />
      </SettingsGroup>
      <SettingsGroup title="Parameters">
        <RepliesRow editor={editor} />
      </SettingsGroup>
    </ConversationEditorFrame>
  )
}

const useStored = (editor: ConversationEditor) =>
  useSubscription('org-conversation', editor.activity === 'create' ? '' : editor.id)

function Title({ editor }: { editor: ConversationEditor }) {
  const { title } = editor.conversation
  const { id, type } = useStored(editor) ?? {}
  const swapId = type === 'shiftswap' && id
  // The name of a shift swap follows from the shift, so nobody can change it here.
  if (swapId || editor.activity === 'preview') {
    return (
      <p className="editor-title">
        {swapId ? <SwapName id={swapId} given={title} /> : <Markup text={title} clickable={false} />}
      </p>
    )
  }
  return (
    <TextField
      label="Topic"
      idPrefix="conversation-title-id-"
      hidesLabel
      placeholder="Topic of this conversation"
      maxLength={maxTitleLength}
      initialValue={title}
      onChange={(text) => dispatch('conversation-editor/set-title', text)}
    />
  )
}

function Origin({ editor }: { editor: ConversationEditor }) {
  const creatorId = useSubscription('conversation-editor/creator-id')
  const createdAt = useStored(editor)?.created_at
  return (
    <p className="editor-origin">
      {creatorId && <DisplayName userId={creatorId} />} <TimeLabel time={createdAt ?? new Date()} />
    </p>
  )
}
