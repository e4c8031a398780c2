// The button beside the text field, which sends the draft.
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import type { Place } from './storedMessages'

export function SendButton({ conversationId, onSend }: Place & { onSend: () => void }) {
  const verb = useSubscription('messages/send-verb', conversationId)
  const canSend = useSubscription('messages/can-send?', conversationId)
  const draft = useSubscription('messages/org-conversation-edit-message', conversationId)
  return (
    <button
      type="button"
      // After a draft is sent, another unfinished one may return to the composer. A double tap must not send that one too.
      name={draft?.id ?? draft?.client_id ?? verb}
      className={classNames('send', !canSend && 'disabled')}
      aria-label={verb}
      // A tap leaves the focus in the text field, and a phone's keyboard open. `disabled` would take the focus away.
      aria-disabled={!canSend}
      onMouseDown={(event) => event.preventDefault()}
      onClick={canSend ? onSend : undefined}
    >
      <span>{verb}</span>
      <Icon name="send" />
    </button>
  )
}
