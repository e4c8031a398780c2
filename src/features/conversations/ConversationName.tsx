// How a conversation presents itself in a list. Its type decides.
import { useSubscription } from '../../core/useSubscription'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import { formatDayMonth } from '../../model/dates'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { Icon } from '../../ui/Icon'
import { Markup } from '../../widgets/markup/Markup'
import { Picture, ProfilePicture } from '../../widgets/media/Picture'

export function ConversationName({ id }: { id: Uuid }) {
  const conversation = useSubscription('org-conversation', id)
  const peerId = useSubscription('conversations/peer-id', id)
  const peer = useSubscription('org-user', peerId)
  const place = useSubscription('org-group', useSubscription('conversations/org-shift-swap-conversation', id)?.group_id)
  if (!conversation) return null
  if (conversation.type === 'shiftswap') return `Swap at ${place?.name ?? ''}`
  if (conversation.type === 'private') {
    return (
      <>
        <Icon name="lock" /> <Icon name={peerId ? 'face' : 'description'} />{' '}
        {peerId ? peer && findDisplayName(peer) : 'Notes To Yourself'}
      </>
    )
  }
  return (
    <>
      {conversation.type === 'poll' ? (
        <Icon name="equalizer" className="turned" />
      ) : (
        isTimelineAddressed(conversation) && <Icon name="subject" />
      )}{' '}
      <Markup text={conversation.name} clickable={false} lineBreaks={false} />
    </>
  )
}

export function ConversationPic({ id }: { id: Uuid }) {
  const type = useSubscription('org-conversation', id)?.type
  const peerId = useSubscription('conversations/peer-id', id)
  const path = useSubscription('conversations/org-conversation-title-media-picture', id)?.path
  const swap = useSubscription('conversations/org-shift-swap-conversation', id)
  if (peerId) return <ProfilePicture userId={peerId} />
  if (type === 'private') return <Picture path={path} icon="description" />
  if (type === 'group') return <Picture path={path} icon="group" isGroup />
  if (type === 'poll') return <Picture path={path} icon="equalizer" isGroup className="poll-pic" />
  if (!swap) return <span className="picture picture-group" />

  const [day, month] = formatDayMonth(swap.shift_time)?.split(' ') ?? []
  const [state, tone] =
    swap.state === 'complete'
      ? ['Complete', 'success']
      : swap.state === 'cancelled'
        ? ['Cancelled', 'info']
        : ['Active', 'danger']
  return (
    <span className="picture picture-group shift-date">
      <small>{month}</small>
      <b>{Number(day)}</b>
      <span className={`picture-label ${tone}`}>{state}</span>
    </span>
  )
}
