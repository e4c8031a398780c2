// The line under a message that could not be sent, edited or deleted, with what can be done about it.
import { type AppEvent, dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { Button } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { getRetried } from './inFlight'
import type { MessageTarget, Place } from './storedMessages'

export function SendFailure({ orgId, conversationId, clientId }: Place & { clientId: Uuid }) {
  const which = [orgId, conversationId, clientId] as const
  const unsent = useSubscription('conversations/org-conversation-inflight-messages', conversationId) ?? []
  const retry = getRetried(unsent, clientId).length > 1 ? 'retry all' : 'retry'
  return (
    <Failure
      text="Send failed"
      choices={{
        [retry]: ['messages/send-message', ...which],
        edit: ['messages/edit-inflight-message', ...which],
        delete: ['messages/remove-inflight-message', ...which],
      }}
    />
  )
}

export function ChangeFailure({ target, editing }: { target: MessageTarget; editing: 'fail/edit' | 'fail/delete' }) {
  const which = [target.orgId, target.conversationId, target.messageId] as const
  const isEdit = editing === 'fail/edit'
  return (
    <Failure
      text={isEdit ? 'Send failed' : 'Delete failed'}
      choices={{
        retry: isEdit ? ['messages/send-edit-message', ...which] : ['messages/delete-message', ...which],
        cancel: ['messages/give-up-change', ...which],
      }}
    />
  )
}

function Failure({ text, choices }: { text: string; choices: Record<string, AppEvent> }) {
  return (
    <div className="message-failure" role="alert">
      <span>
        <Icon name="warning" /> {text}
      </span>
      {Object.entries(choices).map(([label, event]) => (
        <Button key={label} look="text" onTap={() => dispatch(...event)}>
          {label}
        </Button>
      ))}
    </div>
  )
}
