// One conversation in a list: who and what it is, its latest message, and what waits there.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import { isMuted } from '../../model/notifications/mute'
import { findDisplayName } from '../../model/people/names'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { TimeLabel } from '../../ui/TimeLabel'
import { ConversationName } from '../../widgets/conversation/ConversationName'
import { ConversationPic } from '../../widgets/conversation/ConversationPic'
import { Markup } from '../../widgets/markup/Markup'

const colours: Partial<Record<string, string>> = { poll: 'poll-background-col', shiftswap: 'shiftswap-background-col' }

export function ConversationListItem({ item: post }: { item: ParticipantFeedPost }) {
  const { org_id: orgId, conversation_id: id, conversation_type: type } = post
  const latest = post.conversation_recent_messages[1].messages.at(-1)
  const author = useSubscription('org-user', type === 'poll' ? post.conversation_creator_id : latest?.author_id)
  const participant = useSubscription('conversations/conversation-participant', id)
  const unreadCount = useSubscription('conversations/conversation-notification-count', id)
  const hasFailure = useSubscription('notification-failures/conversation-ids').has(id)
  const muted = isMuted(participant?.mute)

  return (
    <li className={classNames('list-group-item', colours[type], muted && 'muted')} data-id={id}>
      <Link className="row" onTap={() => dispatch('push-conversations-show-messages-view', orgId, id)}>
        <ConversationPic id={id} />
        <TimeLabel className="row-time" time={post.conversation_last_message_time} />
        <span className="row-title">
          <ConversationName id={id} />
        </span>
        <span className="row-text">
          {type !== 'private' && author && <span className="row-author">{findDisplayName(author)} </span>}
          <Markup text={latest?.body} clickable={false} lineBreaks={false} />
        </span>
        <span className="row-status">
          <Badge count={unreadCount} />
          {hasFailure && <Icon name="warning" className="warning-mark" label="not sent" />}
          {muted && <Icon name="notifications_off" label="muted" />}
          {participant?.archived && <Icon name="archive" label="archived" />}
        </span>
      </Link>
    </li>
  )
}
