// The last step of a group chat.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { CheckBox } from '../../ui/fields/CheckBox'
import { LastStep, TitleField, TitlePicture } from './LastStep'

export function TopicStep() {
  const { conversation, retire } = useSubscription('conversations/edit-conversation-view')
  const participant = useSubscription('conversations/conversation-participant', conversation.id ?? '')
  const isSilent = conversation.disable_replies === true
  return (
    <LastStep title="Add Tolk details">
      <TitleField placeholder="Describe topic of this Tolk" />
      <CheckBox
        label={isSilent ? 'Enable replies?' : 'Disable replies?'}
        hint={
          isSilent
            ? 'Only the tolk creator is able to post messages.'
            : 'All participants can post messages at the moment.'
        }
        checked={isSilent}
        onChange={(checked) => dispatch('assoc-edit-conversation', { disable_replies: checked })}
      />
      {conversation.id !== undefined && !participant?.archived && (
        <CheckBox
          label="Retire?"
          hint={
            retire
              ? "Keep current addresses and don't archive the tolk."
              : 'Remove all addressees and archive the tolk.'
          }
          checked={retire}
          onChange={(checked) => dispatch('assoc-edit-conversation-view', { retire: checked })}
        />
      )}
      <TitlePicture />
    </LastStep>
  )
}

/** No other step leads here, but a saved view stack or an org's tab settings may name the view. */
export function PicturePrivacyStep() {
  const { visibility } = useSubscription('conversations/edit-conversation-view').conversation
  return (
    <LastStep title="Picture & privacy">
      <TitlePicture label="Image" />
      <CheckBox
        label="Private?"
        checked={visibility === 'private'}
        onChange={(checked) => dispatch('assoc-edit-conversation', { visibility: checked ? 'private' : 'public' })}
      />
    </LastStep>
  )
}
