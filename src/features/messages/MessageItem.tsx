// The row of a message: one that the service has, or one that is on its way there.
import type { KeyboardEvent, ReactNode, SyntheticEvent } from 'react'
import { type AppEvent, dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getMessageMediaRefs } from '../../model/conversations/messageMedia'
import type { Uuid } from '../../model/schema'
import type { InflightMessage, ShownMessage } from '../../state/org/messages'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { TimeLabel } from '../../ui/TimeLabel'
import { Markup } from '../../widgets/markup/Markup'
import { Media } from '../../widgets/media/Media'
import { AuthorPicture } from '../../widgets/people/AuthorPicture'
import type { RowProps } from '../../widgets/windowList/WindowList'
import { MessageQuote } from './MessageQuote'
import type { Place } from './storedMessages'
import '../../widgets/people/authorLine.css'

export function MessageItem({ item: message, isPartitionLeader }: RowProps<ShownMessage>) {
  const { id: messageId, org_id: orgId, conversation_id: conversationId, body, reply_to: quote } = message
  const isMine = useSubscription('auth-user-id') === message.author_id
  const editing = useSubscription('messages/editing-state', conversationId, messageId)
  const media = <Media refs={getMessageMediaRefs(message)} />
  const className = classNames(
    'list-group-item type-message',
    isMine && 'mine',
    editing && (editing === 'inflight' ? 'item-muted inflight' : 'failed'),
    message.edited && 'edited',
    isPartitionLeader && 'partition-leader',
  )

  return (
    <li className={className} data-id={messageId}>
      {isPartitionLeader && <Author userId={message.author_id} time={message.message_time} />}
      {!quote && media}
      {(body || quote) && (
        <div className="message-body">
          {quote && <MessageQuote quote={quote} />}
          <TappableText onTap={() => dispatch('messages/edit-message-menu', { orgId, conversationId, messageId })}>
            <Markup text={body} />
            {message.edited && <small> (edited)</small>}
          </TappableText>
          {quote && media}
        </div>
      )}
      {editing === 'fail/edit' && (
        <Failure
          text="Send failed"
          choices={{
            retry: ['messages/send-edit-message', orgId, conversationId, messageId],
            cancel: ['messages/give-up-change', orgId, conversationId, messageId],
          }}
        />
      )}
      {editing === 'fail/delete' && (
        <Failure
          text="Delete failed"
          choices={{
            retry: ['messages/delete-message', orgId, conversationId, messageId],
            cancel: ['messages/give-up-change', orgId, conversationId, messageId],
          }}
        />
      )}
    </li>
  )
}

export function InflightMessageItem({ orgId, conversationId, state, message }: Place & InflightMessage) {
  const name = useSubscription('auth-org-user')?.name
  const which = [orgId, conversationId, message.client_id] as const
  return (
    <li className={`list-group-item type-message mine ${state === 'inflight' ? 'item-muted inflight' : 'failed'}`}>
      <p className="message-meta">
        <span className="name">{name}</span>
      </p>
      <div className="message-body">
        {message.reply_to && <MessageQuote quote={message.reply_to} />}
        <div className="message-text">
          <Markup text={message.body} />
        </div>
      </div>
      {state === 'fail' && (
        <Failure
          text="Send failed"
          choices={{
            retry: ['messages/send-message', ...which],
            edit: ['messages/edit-inflight-message', ...which],
            delete: ['messages/remove-inflight-message', ...which],
          }}
        />
      )}
    </li>
  )
}

function Author({ userId, time }: { userId: Uuid; time: Date }) {
  const { name, role, location } = useSubscription('people/author', userId)
  return (
    <>
      <AuthorPicture userId={userId} />
      <p className="message-meta">
        <span className="name">{name}</span> <TimeLabel time={time} />
        {role && <span>{role}</span>}
        {location && <span>{location}</span>}
      </p>
    </>
  )
}

function TappableText({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  // A drag that selects text ends in a click too.
  const onClick = ({ currentTarget }: SyntheticEvent) => {
    const selection = getSelection()
    if (!selection || selection.isCollapsed || !currentTarget.contains(selection.anchorNode)) onTap()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (!['Enter', ' '].includes(event.key) || event.target !== event.currentTarget) return
    event.preventDefault()
    onTap()
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: the text holds links and must stay selectable, which a button forbids
    <div
      className="message-text"
      role="button"
      tabIndex={0}
      aria-haspopup="dialog"
      onClick={onClick}
      onKeyDown={onKeyDown}
    >
      {children}
    </div>
  )
}

function Failure({ text, choices }: { text: string; choices: Record<string, AppEvent> }) {
  return (
    <div className="message-failure" role="alert">
      <span>
        <Icon name="warning" /> {text}
      </span>
      {Object.entries(choices).map(([label, event]) => (
        <button key={label} type="button" className="text-button" onClick={() => dispatch(...event)}>
          {label}
        </button>
      ))}
    </div>
  )
}
