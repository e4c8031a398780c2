// The two buttons that send the draft: the one beside the text field, and "Update" in the editing bar.
import type { MouseEvent } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { isSecondTap } from '../../ui/gestures/doubleTap'
import { Icon } from '../../ui/Icon'
import type { Place } from './storedMessages'

interface Props {
  onSend: () => void
}

/** After an edit is sent, an unfinished draft returns to the composer. A double click must not send that draft too. */
const onFirstClick = (send: () => void) => (event: MouseEvent) => !isSecondTap(event) && send()

export function SendButton({ conversationId, onSend }: Place & Props) {
  const verb = useSubscription('messages/editing?', conversationId) ? 'Update' : 'Send'
  const canSend = useSubscription('messages/can-send?', conversationId)
  return (
    <button type="button" className="send" aria-label={verb} disabled={!canSend} onClick={onFirstClick(onSend)}>
      <span>{verb}</span>
      <Icon name="send" />
    </button>
  )
}

export function UpdateButton({ onSend }: Props) {
  return (
    <button type="button" className="text-button" onClick={onFirstClick(onSend)}>
      Update
    </button>
  )
}
