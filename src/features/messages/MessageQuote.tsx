// The message that another one replies to.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ReplyTo } from '../../model/conversations/message'
import { IconButton } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { Name } from '../../ui/Name'
import { TimeLabel } from '../../ui/TimeLabel'
import { Markup } from '../../widgets/markup/Markup'
import { MediaThumbnail } from '../../widgets/media/MediaThumbnail'
import type { Place } from './storedMessages'

export function MessageQuote({ quote: sent, children, ...place }: Place & { quote: ReplyTo; children?: ReactNode }) {
  const quote = useSubscription('messages/quoted-message', place.conversationId, sent.id) ?? sent
  const { name } = useSubscription('people/author', quote.author_id)
  const [first, ...others] = quote.media_ref ?? []
  return (
    <blockquote className="message-quote">
      <Name className="name">{name}</Name> <TimeLabel time={quote.message_time} />
      <p>
        <Markup text={quote.body} />
      </p>
      {first && (
        <div className="quoted-media">
          <MediaThumbnail media={first} />
          {others.length > 0 && (
            <span>
              <Icon name="add" />
              {others.length} more
            </span>
          )}
          <IconButton
            icon="more_vert"
            label="Actions for the quoted message"
            onTap={() => dispatch('messages/quoted-media-menu', { ...place, messageId: quote.id }, quote)}
          />
        </div>
      )}
      {children}
    </blockquote>
  )
}
