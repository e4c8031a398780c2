// Reads other people's new messages out to a screen reader. The message list cannot do this as a live region, because
// it also adds rows while the reader scrolls.
import { useEffect, useState } from 'react'
import { useTopic } from '../../core/bus'
import type { ShownMessage } from '../../state/org/messages'
import { Markup } from '../../widgets/markup/Markup'
import { DisplayName } from '../../widgets/people/DisplayName'

declare module '../../core/bus' {
  interface Topics {
    /** In the open conversation. */
    'messages/arrived': ShownMessage[]
  }
}

/** Of a burst of messages, only the last are read out. */
const mostAnnounced = 5
/** Long enough for a screen reader to notice. Afterwards the copy goes, so that nobody meets a message twice. */
const announcedMs = 5000

export function Arrivals() {
  const [messages, setMessages] = useState<ShownMessage[]>([])
  useTopic('messages/arrived', (arrived) => setMessages((earlier) => [...earlier, ...arrived].slice(-mostAnnounced)))
  useEffect(() => {
    if (messages.length === 0) return undefined
    const timer = setTimeout(() => setMessages([]), announcedMs)
    return () => clearTimeout(timer)
  }, [messages])

  return (
    <div className="visually-hidden" role="log" aria-live="polite" aria-label="New arrivals">
      {messages.map(({ id, author_id, body }) => (
        <p key={id}>
          <DisplayName userId={author_id} />:{' '}
          {body?.trim() ? <Markup text={body} clickable={false} isPreview /> : 'Attachment'}
        </p>
      ))}
    </div>
  )
}
