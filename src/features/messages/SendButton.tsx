// The button beside the text field, which sends the draft.
import { useSubscription } from '../../core/useSubscription'
import { isSecondTap } from '../../ui/gestures/doubleTap'
import { Icon } from '../../ui/Icon'
import type { Place } from './storedMessages'

export function SendButton({ conversationId, onSend }: Place & { onSend: () => void }) {
  const verb = useSubscription('messages/editing?', conversationId) ? 'Update' : 'Send'
  const canSend = useSubscription('messages/can-send?', conversationId)
  return (
    <button
      type="button"
      className="send"
      aria-label={verb}
      disabled={!canSend}
      // After an edit is sent, an unfinished draft returns to the composer. A double tap must not send that draft too.
      onClick={(event) => !isSecondTap(event) && onSend()}
    >
      <span>{verb}</span>
      <Icon name="send" />
    </button>
  )
}
