// The message that another one replies to.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import type { ReplyTo } from '../../model/conversations/message'
import { Icon } from '../../ui/Icon'
import { TimeLabel } from '../../ui/TimeLabel'
import { Markup } from '../../widgets/markup/Markup'
import { MediaThumbnail } from '../../widgets/media/MediaThumbnail'

export function MessageQuote({ quote, children }: { quote: ReplyTo; children?: ReactNode }) {
  const { name } = useSubscription('people/author', quote.author_id)
  return (
    <blockquote className="message-quote">
      <span className="name">{name}</span> <TimeLabel time={quote.message_time} />
      <p>
        <Markup text={quote.body} />
      </p>
      <QuotedMedia refs={quote.media_ref ?? []} />
      {children}
    </blockquote>
  )
}

function QuotedMedia({ refs: [first, ...others] }: { refs: readonly MediaRef[] }) {
  if (!first) return null
  return (
    <div className="quoted-media">
      <MediaThumbnail media={first} />
      {others.length > 0 && (
        <span>
          <Icon name="add" />
          {others.length} more
        </span>
      )}
    </div>
  )
}
