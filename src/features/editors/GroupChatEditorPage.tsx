// The page on which a group chat is created, looked at and changed.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ConversationEditor } from '../../state/org/conversationEditor'
import { TextField } from '../../ui/fields/TextField'
import { SettingsGroup } from '../../ui/SettingsRow'
import { TimeLabel } from '../../ui/TimeLabel'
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
  const { title, cover_image: cover } = editor.conversation
  return (
    <ConversationEditorFrame
      editor={editor}
      subject="Group Conversation"
      canSave={canSave}
      onSave={() => dispatch('group-chat-editor/save!')}
    >
      <SettingsGroup>
        {editor.activity === 'preview' ? (
          <div className="field-line">
            {cover ? (
              <ZoomablePicture path={cover.path} label="Cover image" />
            ) : (
              <Picture path={null} icon="group" isGroup />
            )}
            <p className="editor-title">
              <Markup text={title} clickable={false} />
            </p>
          </div>
        ) : (
          <div className="field-line">
            <PictureUploader target={['conversation-cover', orgId]} />
            <TextField
              label="Topic"
              idPrefix="conversation-title-id-"
              hidesLabel
              placeholder="Topic of this conversation"
              maxLength={maxTitleLength}
              initialValue={title}
              onChange={(text) => dispatch('conversation-editor/set-title', text)}
            />
          </div>
        )}
        <Origin editor={editor} />
      </SettingsGroup>
      <SettingsGroup title="Parameters">
        <RepliesRow editor={editor} />
      </SettingsGroup>
    </ConversationEditorFrame>
  )
}

function Origin({ editor }: { editor: ConversationEditor }) {
  const creatorId = useSubscription('conversation-editor/creator-id')
  const createdAt = useSubscription('org-conversation', editor.activity === 'create' ? '' : editor.id)?.created_at
  return (
    <p className="editor-origin">
      {creatorId && <DisplayName userId={creatorId} />} <TimeLabel time={createdAt ?? new Date()} />
    </p>
  )
}
