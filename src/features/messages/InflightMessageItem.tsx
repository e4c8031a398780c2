// The row of a message that is on its way to the service, or that failed to get there.
import { useSubscription } from '../../core/useSubscription'
import { withAspectRatio } from '../../model/conversations/mediaRef'
import { getMessageMediaRefs } from '../../model/conversations/messageMedia'
import { findDisplayName } from '../../model/people/names'
import type { InflightMessage } from '../../state/org/messages'
import { Name } from '../../ui/Name'
import { Markup } from '../../widgets/markup/Markup'
import { Media } from '../../widgets/media/Media'
import { useContent } from '../../widgets/media/useContent'
import { SendFailure } from './Failure'
import { MessageQuote } from './MessageQuote'
import type { Place } from './storedMessages'

export function InflightMessageItem({ state, message, ...place }: Place & InflightMessage) {
  const { body, reply_to: quote } = message
  const name = findDisplayName(useSubscription('auth-org-user') ?? {})
  const images = message.multiImageUpload?.libraryImages ?? []
  useContent(['unsent-message', place.orgId, place.conversationId, message.client_id], images)
  // A picture without a content is shown as an icon.
  const pictures = images.map(({ dataUrl, remotePath, aspectRatio }) =>
    withAspectRatio({ type: 'image', path: dataUrl ?? remotePath ?? '' }, aspectRatio),
  )
  const refs = [...getMessageMediaRefs(message), ...pictures]
  const showsText = !!body?.trim() || refs.length === 0
  const media = <Media refs={refs} />
  const look = state === 'inflight' ? 'item-muted inflight' : 'failed'
  return (
    <li className={`list-group-item type-message mine ${look}`} tabIndex={-1}>
      <p className="message-meta">
        <Name className="name">{name}</Name>
      </p>
      {!quote && media}
      {(showsText || quote) && (
        <div className="message-body">
          {quote && <MessageQuote {...place} quote={quote} />}
          {showsText && (
            <div className="message-text" dir="auto">
              <Markup text={body} />
            </div>
          )}
          {quote && media}
        </div>
      )}
      {state === 'fail' && <SendFailure {...place} clientId={message.client_id} />}
    </li>
  )
}
