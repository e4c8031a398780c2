// A parameter of a conversation that is on or off, and the one that every conversation has: its open discussion.
import { dispatch } from '../../core/events'
import type { ConversationEditor } from '../../state/org/conversationEditor'
import { CheckBox } from '../../ui/fields/CheckBox'
import { SettingsRow } from '../../ui/SettingsRow'

interface Props {
  icon: string
  label: string
  hint: string
  isOn: boolean
  isPreview: boolean
  onChange: (isOn: boolean) => void
}

export function ParameterRow({ isOn, isPreview, onChange, ...texts }: Props) {
  return isPreview ? <SettingsRow {...texts} /> : <CheckBox {...texts} isSwitch checked={isOn} onChange={onChange} />
}

export function RepliesRow({ editor }: { editor: ConversationEditor }) {
  const isOn = editor.conversation.disable_replies !== true
  return (
    <ParameterRow
      icon={isOn ? 'comment' : 'speaker_notes_off'}
      label={isOn ? 'Open Discussion' : 'Open Discussion (disabled)'}
      hint={isOn ? 'All participants can post messages' : 'Only Administrators can post messages'}
      isOn={isOn}
      isPreview={editor.activity === 'preview'}
      onChange={(on) => dispatch(on ? 'conversation-editor/enable-replies!' : 'conversation-editor/disable-replies!')}
    />
  )
}
