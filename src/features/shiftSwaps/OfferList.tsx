// Offers for a shift, each with what the user can do about it.
import { dispatch } from '../../core/events'
import type { ShiftSwapConversationOffer as Offer } from '../../model/conversations/shiftSwap'
import { formatDayMonth } from '../../model/dates'
import { Button } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { ProfilePicture } from '../../widgets/media/Picture'
import { DisplayName } from '../../widgets/people/DisplayName'
import { formatPeriod, isCover, isViable, type SwapRequest } from './swapRequest'

interface Props {
  request: SwapRequest
  offers: Offer[]
  /** The user's own offers can be withdrawn. Any others are there to be picked and approved. */
  areOwn?: boolean
}

export function OfferList({ request, offers, areOwn }: Props) {
  return (
    <ul>
      {offers.map((offer) => (
        <li key={offer.id} className="shift-swap-offer">
          <ProfilePicture userId={offer.user_id} />
          <p>
            <Link onTap={() => dispatch('push-directory-show-org-user-view', offer.org_id, offer.user_id)}>
              <DisplayName userId={offer.user_id} />
            </Link>{' '}
            <small>{describe(offer)}</small>
          </p>
          {offer.id === request.swap.approved_offer_id && <Icon name="check_circle" label="approved" />}
          {request.isActive &&
            (areOwn ? <Button onTap={() => withdraw(offer)}>Cancel</Button> : <Decisions {...request} offer={offer} />)}
        </li>
      ))}
    </ul>
  )
}

function describe({ swap_shift_time: start, swap_end_time: end }: Offer): string {
  return start ? `Offered a swap for ${formatDayMonth(start)}, ${formatPeriod(start, end)}` : 'Offered to cover'
}

export function withdraw({ org_id, conversation_id, id }: Offer): void {
  dispatch('conversations/withdraw-shift-swap-conversation-offer', org_id, conversation_id, id)
}

function Decisions({ swap, isCreator, isManager, offer }: SwapRequest & { offer: Offer }) {
  const { org_id: orgId, conversation_id: conversationId, accepted_offer_id: picked } = swap
  const isPicked = picked.includes(offer.id)
  const toggled = isPicked ? picked.filter((id) => id !== offer.id) : [...picked, offer.id]
  const pick = () => dispatch('conversations/accept-shift-swap-conversation-offers', orgId, conversationId, toggled)
  const approve = () => dispatch('conversations/approve-shift-swap-conversation-offer', orgId, conversationId, offer.id)
  return (
    <>
      {isCreator && isCover(offer) && <span className="row-label">Picked</span>}
      {isCreator && !isCover(offer) && (
        <Button aria-pressed={isPicked} onTap={pick}>
          {isPicked ? 'Picked' : 'Pick'}
        </Button>
      )}
      {isManager && isViable(swap, offer) && <Button onTap={approve}>Approve</Button>}
    </>
  )
}
