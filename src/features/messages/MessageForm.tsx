// The composer at the foot of a conversation. It writes new messages and edits sent ones.
import { type MouseEvent, useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { ExpandingTextarea } from '../../ui/ExpandingTextarea'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { isSendEnabled } from './draft'
import { MessageQuote } from './MessageQuote'
import type { Place } from './storedMessages'
import './messageForm.css'

export function MessageForm({ orgId, conversationId }: Place) {
  const draft = useSubscription('messages/org-conversation-edit-message', conversationId)
  const canPost = useSubscription('messages/can-post?', conversationId)
  const sendsOnReturn = useSubscription('send-on-return?')
  const screen = useSubscription('conversations/show-messages-view')
  const isPublic = useSubscription('org-conversation', conversationId)?.visibility === 'public'
  const field = useRef<HTMLTextAreaElement>(null)
  const isEditing = draft?.id !== undefined
  const verb = isEditing ? 'Update' : 'Send'

  // The current draft, not this frame's: it has heard of every key, so it differs only when something else changed it.
  function showDraft() {
    const text = read('messages/org-conversation-edit-message', conversationId)?.body ?? ''
    if (field.current && field.current.value !== text) field.current.value = text
  }
  useLayoutEffect(showDraft)

  useLayoutEffect(() => {
    if (read('platform-browser?')) field.current?.focus()
  }, [])

  function write(body: string) {
    dispatch('messages/assoc-edit-message', orgId, conversationId, { body })
    dispatch('tx-conversation-activity', orgId, conversationId)
  }

  function send() {
    if (!read('messages/can-post?', conversationId)) return
    dispatch('messages/submit-form', orgId, conversationId)
    // Right after the event, not a frame later: the next key must not find the sent text still there.
    queueMicrotask(showDraft)
    field.current?.focus()
  }

  // The second click of a double click would send the draft that waited behind an edit.
  const sendOnClick = ({ detail }: MouseEvent) => detail < 2 && send()

  return (
    <div className={classNames('message-form', isEditing && 'is-editing')}>
      {isPublic && screen?.showVisibilityNotice && (
        <p className="form-notice">
          <Icon name="info" />
          This Tolk is public
        </p>
      )}
      {draft?.reply_to && (
        <MessageQuote quote={draft.reply_to}>
          <Link
            className="icon-button"
            aria-label="Cancel the reply"
            onTap={() => dispatch('messages/assoc-edit-message', orgId, conversationId, { reply_to: null })}
          >
            <Icon name="cancel" />
          </Link>
        </MessageQuote>
      )}
      {isEditing ? (
        <div className="editing-bar">
          <button
            type="button"
            className="text-button"
            onClick={() => dispatch('messages/cancel-edit-message', orgId, conversationId)}
          >
            Cancel
          </button>
          <b>
            <Icon name="edit" /> Editing
          </b>
          <button type="button" className="text-button" onClick={sendOnClick}>
            Update
          </button>
        </div>
      ) : (
        <Typing conversationId={conversationId} />
      )}
      {/* Without a key the editing bar takes over this element, and the field is made anew without the focus. */}
      <div key="composer" className="composer">
        <ExpandingTextarea
          element={field}
          id="message-input"
          label="Message"
          placeholder={
            canPost ? (screen?.inputPlaceholder ?? 'Type your message...') : 'Only the Tolk creator can post here...'
          }
          readOnly={!canPost}
          onChange={write}
          onReturn={sendsOnReturn ? send : undefined}
        />
        <button
          type="button"
          className="send"
          aria-label={verb}
          disabled={!canPost || !isSendEnabled(draft)}
          onClick={sendOnClick}
        >
          <span>{verb}</span>
          <Icon name="send" />
        </button>
      </div>
    </div>
  )
}

function Typing({ conversationId }: Pick<Place, 'conversationId'>) {
  const name = useSubscription('messages/typing-name', conversationId)
  return <p className="typing">{name && `${name} is typing...`}</p>
}
