// The message that another one replies to.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import type { ReplyTo } from '../../model/conversations/message'
import { TimeLabel } from '../../ui/TimeLabel'
import { Markup } from '../../widgets/markup/Markup'

export function MessageQuote({ quote, children }: { quote: ReplyTo; children?: ReactNode }) {
  const { name } = useSubscription('people/author', quote.author_id)
  return (
    <blockquote className="message-quote">
      <span className="name">{name}</span> <TimeLabel time={quote.message_time} />
      <p>
        <Markup text={quote.body} />
      </p>
      {children}
    </blockquote>
  )
}
