// A shift swap in a list of conversations: what is needed where, who is involved, and when.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getShownState, isCover } from '../../model/conversations/shiftSwap'
import { getPostedConversation, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { Row } from '../../ui/Row'
import { useClock } from '../../ui/useClock'
import { ConversationPic } from '../../widgets/conversation/ConversationPic'
import { SwapName } from '../../widgets/conversation/SwapName'
import { DisplayName } from '../../widgets/people/DisplayName'
import { formatShift } from './swapRequest'

export function ShiftSwapRow({ post }: { post: ParticipantFeedPost }) {
  const { org_id: orgId, conversation_id: id, conversation_creator_id: creatorId } = post
  const { swap, approvedOffer } = useSubscription('shift-swaps/request', id) ?? {}
  const creator = useSubscription('org-user', creatorId)
  const taken = swap?.state === 'complete' && approvedOffer
  const taker = useSubscription('org-user', taken ? taken.user_id : undefined)
  const now = useClock('minute')
  const hasPeople = swap && creator && (taker || !taken)
  const unreadCount = useSubscription('conversations/conversation-notification-count', id)
  return (
    <Row
      className={classNames(
        `shift-swap-row shift-swap-${swap ? getShownState(swap, now) : 'active'}`,
        !hasPeople && 'incomplete',
      )}
      picture={<ConversationPic id={id} />}
      title={<SwapName id={id} given={getPostedConversation(post).name} />}
      text={
        <>
          {taken && <DisplayName userId={taken.user_id} />}
          {taken ? ` is ${isCover(taken) ? 'covering for' : 'swapping with'} ` : 'Covering for '}
          {creatorId && <DisplayName userId={creatorId} />}
        </>
      }
      status={<Badge count={unreadCount} />}
      onTap={() => dispatch('push-conversations-show-messages-view', orgId, id)}
    >
      <span className="row-text">{swap && formatShift(swap.shift_time, swap.end_time, now)}</span>
    </Row>
  )
}
