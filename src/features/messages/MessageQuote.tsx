// The message that another one replies to.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import type { ReplyTo } from '../../model/conversations/message'
import { IconButton } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { TimeLabel } from '../../ui/TimeLabel'
import { Markup } from '../../widgets/markup/Markup'
import { MediaThumbnail } from '../../widgets/media/MediaThumbnail'
import type { MessageTarget, Place } from './storedMessages'

export function MessageQuote({ quote, children, ...place }: Place & { quote: ReplyTo; children?: ReactNode }) {
  const { name } = useSubscription('people/author', quote.author_id)
  const [first, ...others] = quote.media_ref ?? []
  return (
    <blockquote className="message-quote">
      <span className="name">{name}</span> <TimeLabel time={quote.message_time} />
      <p>
        <Markup text={quote.body} />
      </p>
      {first && <QuotedMedia first={first} more={others.length} target={{ ...place, messageId: quote.id }} />}
      {children}
    </blockquote>
  )
}

function QuotedMedia({ first, more, target }: { first: MediaRef; more: number; target: MessageTarget }) {
  // The menu acts on the whole message, of which a quote holds only a part.
  const hasMenu = useSubscription('messages/loaded?', target.conversationId, target.messageId)
  return (
    <div className="quoted-media">
      <MediaThumbnail media={first} />
      {more > 0 && (
        <span>
          <Icon name="add" />
          {more} more
        </span>
      )}
      {hasMenu && (
        <IconButton
          icon="more_vert"
          label="Actions for the quoted message"
          onTap={() => dispatch('messages/media-menu', target)}
        />
      )}
    </div>
  )
}
