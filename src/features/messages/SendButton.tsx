// The button beside the text field, which sends the draft.
import { useSubscription } from '../../core/useSubscription'
import { Icon } from '../../ui/Icon'
import type { Place } from './storedMessages'

export function SendButton({ conversationId, onSend }: Place & { onSend: () => void }) {
  const verb = useSubscription('messages/editing?', conversationId) ? 'Update' : 'Send'
  const canSend = useSubscription('messages/can-send?', conversationId)
  return (
    <button
      type="button"
      // After an edit is sent, an unfinished draft returns to the composer. A double tap must not send that draft too.
      name={verb}
      className="send"
      aria-label={verb}
      disabled={!canSend}
      onClick={onSend}
    >
      <span>{verb}</span>
      <Icon name="send" />
    </button>
  )
}
