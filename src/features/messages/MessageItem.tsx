// The row of a message that the service has.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getMessageMediaRefs } from '../../model/conversations/messageMedia'
import { findTranslatedText, type ShownMessage } from '../../state/org/messages'
import { classNames } from '../../ui/classNames'
import { TappableText } from '../../ui/TappableText'
import { TranslationToggle } from '../../widgets/conversation/TranslationToggle'
import { Markup } from '../../widgets/markup/Markup'
import { Media } from '../../widgets/media/Media'
import { AuthorLine } from '../../widgets/people/AuthorLine'
import { AuthorPicture } from '../../widgets/people/AuthorPicture'
import { ReactionsBar } from '../../widgets/reactions/ReactionsBar'
import type { RowProps } from '../../widgets/windowList/WindowList'
import { ChangeFailure } from './Failure'
import { MessageQuote } from './MessageQuote'
import type { MessageTarget } from './storedMessages'

export function MessageItem({ item: message, isFirstOfRun, runId }: RowProps<ShownMessage>) {
  const { author_id: authorId, message_time: time, reply_to: quote } = message
  const target = { orgId: message.org_id, conversationId: message.conversation_id, messageId: message.id }
  const isMine = useSubscription('auth-user-id') === authorId
  const editing = useSubscription('messages/editing-state', target.conversationId, target.messageId)
  const translated = findTranslatedText(
    useSubscription('messages/translation', message.id),
    message.body,
    useSubscription('language'),
  )
  const refs = getMessageMediaRefs(message)
  const rowId = `message-${message.id}`
  const nameId = runId && `author-${runId}`
  // Without anything else to tap, even a blank text needs its bubble, or nobody could delete the message.
  const showsText = !!message.body?.trim() || refs.length === 0
  const media = <Media refs={refs} postedAt={time} onMenu={() => dispatch('messages/media-menu', target)} />
  const className = classNames(
    'list-group-item type-message',
    isMine && 'mine',
    editing && (editing === 'inflight' ? 'item-muted inflight' : 'failed'),
    message.edited && 'edited',
    isFirstOfRun && 'partition-leader',
    useSubscription('awaited?', message.id) && 'pulse',
  )

  return (
    <li
      id={rowId}
      className={className}
      data-id={message.id}
      tabIndex={-1}
      // The name stands above the first message of a run. By ear, the others need it too.
      aria-labelledby={nameId && !isFirstOfRun ? `${nameId} ${rowId}` : undefined}
    >
      {isFirstOfRun && <AuthorPicture userId={authorId} />}
      {isFirstOfRun && <AuthorLine id={nameId} userId={authorId} time={time} />}
      {!quote && media}
      {(showsText || quote) && (
        <div className={classNames('message-body', translated !== undefined && 'translated')}>
          {quote && <MessageQuote {...target} quote={quote} />}
          {showsText && <Text target={target} text={translated ?? message.body} isEdited={message.edited === true} />}
          {translated !== undefined && (
            <TranslationToggle onRevert={() => dispatch('not-your-message-flow/show-original', target)} />
          )}
          {quote && media}
        </div>
      )}
      {editing && editing !== 'inflight' && <ChangeFailure target={target} editing={editing} />}
      <ReactionsBar
        target={target}
        counts={message.reactions_summary?.reactions}
        ownTag={message.participant_reaction_tag}
        isAuthor={isMine}
      />
      <button
        type="button"
        className="material-icons message-actions"
        aria-label="Options"
        aria-describedby={nameId}
        aria-haspopup="dialog"
        onClick={() => dispatch('messages/edit-message-menu', target)}
      />
    </li>
  )
}

function Text({ target, text, isEdited }: { target: MessageTarget; text: string | null; isEdited: boolean }) {
  return (
    <TappableText className="message-text" onTap={() => dispatch('messages/edit-message-menu', target)}>
      <Markup text={text} />
      {isEdited && <small> (edited)</small>}
    </TappableText>
  )
}
