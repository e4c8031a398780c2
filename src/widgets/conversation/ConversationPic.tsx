// The picture of a conversation in a list. The conversation's type decides what it shows.
import { useSubscription } from '../../core/useSubscription'
import type { ShiftSwapConversation } from '../../model/conversations/shiftSwap'
import { formatDayMonth } from '../../model/dates'
import type { Uuid } from '../../model/schema'
import { Picture, ProfilePicture } from '../media/Picture'
import './conversationPic.css'

export function ConversationPic({ id }: { id: Uuid }) {
  const type = useSubscription('org-conversation', id)?.type
  const peerId = useSubscription('conversations/peer-id', id)
  const path = useSubscription('conversations/org-conversation-title-media-picture', id)?.path
  const swap = useSubscription('conversations/org-shift-swap-conversation', id)
  if (peerId) return <ProfilePicture userId={peerId} />
  if (type === 'private') return <Picture path={path} icon="description" />
  if (type === 'group') return <Picture path={path} icon="group" isGroup />
  if (type === 'poll') return <Picture path={path} icon="equalizer" isGroup className="poll-pic" />
  return swap ? <ShiftSwapDateState swap={swap} /> : <span className="picture picture-group" />
}

const stateLabels = {
  active: { text: 'Active', tone: 'danger' },
  complete: { text: 'Complete', tone: 'success' },
  cancelled: { text: 'Cancelled', tone: 'info' },
}

function ShiftSwapDateState({ swap }: { swap: Pick<ShiftSwapConversation, 'shift_time' | 'state'> }) {
  const [day, month] = formatDayMonth(swap.shift_time)?.split(' ') ?? []
  const { text, tone } = stateLabels[swap.state ?? 'active']
  return (
    <span className="picture picture-group shift-date">
      <small>{month}</small>
      <b>{day && Number(day)}</b>
      <span className={`picture-label ${tone}`}>{text}</span>
    </span>
  )
}
