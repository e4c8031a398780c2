// The page on which a poll is created, looked at and changed.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { TextArea } from '../../ui/fields/TextField'
import { SettingsGroup } from '../../ui/SettingsRow'
import { PollAuthor, PollQuestion } from '../../widgets/conversation/PollQuestion'
import { PictureUploader } from '../../widgets/media/PictureUploader'
import { ConversationEditorFrame } from './ConversationEditorFrame'
import { findDeadline } from './editedPoll'
import { RepliesRow } from './ParameterRow'
import { PollDeadline } from './PollDeadline'
import { PollOptions } from './PollOptions'

export function PollEditorPage() {
  const orgId = useSubscription('selected-org-id')
  const editor = useSubscription('conversation-editor')
  const poll = useSubscription('poll-editor/edited-poll')
  const creatorId = useSubscription('conversation-editor/creator-id')
  const canSave = useSubscription('poll-editor/ready-to-submit?')
  if (!editor || !poll || !orgId) return null
  const { title, cover_image: cover } = editor.conversation
  const isPreview = editor.activity === 'preview'
  return (
    <ConversationEditorFrame
      editor={editor}
      subject="Poll"
      canSave={canSave}
      onSave={() => dispatch('poll-editor/save!')}
    >
      <SettingsGroup>
        <div className="editor-block">
          {creatorId && <PollAuthor userId={creatorId} />}
          {isPreview ? (
            <PollQuestion label="Has Asked" text={title} picturePath={cover?.path} />
          ) : (
            <>
              <TextArea
                label="Is Asking"
                idPrefix="poll-title-id-"
                placeholder="Poll Subject"
                rows={4}
                initialValue={title}
                onChange={(text) => dispatch('conversation-editor/set-title', text)}
              />
              <PictureUploader target={['conversation-cover', orgId]} />
            </>
          )}
        </div>
      </SettingsGroup>
      <PollOptions orgId={orgId} options={poll.options} isPreview={isPreview} />
      <SettingsGroup title="Poll Parameters">
        <RepliesRow editor={editor} />
        <PollDeadline deadline={findDeadline(poll)} isPreview={isPreview} />
      </SettingsGroup>
    </ConversationEditorFrame>
  )
}
