// A quiet notice with the author and the start of the text. A tap opens the conversation or the poll.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Link } from '../../ui/Link'
import { Name } from '../../ui/Name'
import { Markup } from '../../widgets/markup/Markup'
import type { NoticeLine } from './describeNotice'
import './liveNotice.css'

/** The live region is always there, because screen readers announce only changes to one that they already know. */
export function LiveNotice() {
  const line = useSubscription('notices/newest-line')
  return (
    <div className="live-notices" aria-live="polite">
      {line && <Line {...line} />}
    </div>
  )
}

function Line({ orgId, conversationId, opensPoll, author, text }: NoticeLine) {
  const content = (
    <>
      <Name className="live-notice-author">{author}</Name>
      <span className="live-notice-text" dir="auto">
        <Markup text={text} clickable={false} lineBreaks={false} />
      </span>
    </>
  )
  if (conversationId === undefined) return <p className="live-notice">{content}</p>
  const open = () => dispatch('notices/open-conversation', orgId, conversationId, opensPoll)
  return (
    <Link className="live-notice" onTap={open}>
      {content}
    </Link>
  )
}
