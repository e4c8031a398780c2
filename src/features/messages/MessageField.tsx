// The composer's text field.
import type { RefObject } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { isEmptyDraft } from '../../state/org/composer'
import { ExpandingTextarea } from '../../ui/ExpandingTextarea'
import type { Place } from './storedMessages'

interface Props extends Place {
  element: RefObject<HTMLTextAreaElement | null>
  onChange: (text: string) => void
  onSend: () => void
}

export function MessageField({ conversationId, element, onChange, onSend }: Props) {
  const canPost = useSubscription('messages/can-post?', conversationId)
  const draft = useSubscription('messages/org-conversation-edit-message', conversationId)
  const sendsOnReturn = useSubscription('send-on-return?')
  const invitation = useSubscription('conversations/show-messages-view')?.inputPlaceholder ?? 'Type your message...'
  return (
    <ExpandingTextarea
      element={element}
      id="message-input"
      label="Message"
      placeholder={canPost ? invitation : 'Only the Tolk creator can post here...'}
      // Text that was written while it was allowed can still be removed.
      readOnly={!canPost && isEmptyDraft(draft)}
      onChange={onChange}
      onReturn={sendsOnReturn ? onSend : undefined}
    />
  )
}
