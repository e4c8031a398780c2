// Offers for a shift, each with what the user can do about it.
import { dispatch } from '../../core/events'
import { isCover, isViable, type ShiftSwapConversationOffer as Offer } from '../../model/conversations/shiftSwap'
import { Button } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { useClock } from '../../ui/useClock'
import { ProfilePicture } from '../../widgets/media/Picture'
import { DisplayName } from '../../widgets/people/DisplayName'
import { formatShift, type SwapRequest } from './swapRequest'

interface Props {
  request: SwapRequest
  offers: Offer[]
  /** The user's own offers can be withdrawn. Any others are there to be picked and approved. */
  areOwn?: boolean
}

/** Its title says whose offer a button is about. */
const getTitleId = ({ id }: Offer) => `offer-${id}`

export function OfferList({ request, offers, areOwn }: Props) {
  const now = useClock('minute')
  return (
    <ul>
      {offers.map((offer) => (
        <li key={offer.id} className="shift-swap-offer">
          <ProfilePicture userId={offer.user_id} />
          <p id={getTitleId(offer)}>
            <Link onTap={() => dispatch('push-directory-show-org-user-view', offer.org_id, offer.user_id)}>
              <DisplayName userId={offer.user_id} />
            </Link>{' '}
            <small>{describe(offer, now)}</small>
          </p>
          {offer.id === request.swap.approved_offer_id && <Icon name="check_circle" label="approved" />}
          {request.isActive &&
            (areOwn ? (
              <WithdrawButton request={request} offer={offer} label="Cancel" />
            ) : (
              <Decisions {...request} offer={offer} />
            ))}
        </li>
      ))}
    </ul>
  )
}

function describe({ swap_shift_time: start, swap_end_time: end }: Offer, now: Date) {
  if (!start) return 'Offered to cover'
  return (
    <>
      Offered a swap for <time dateTime={start.toISOString()}>{formatShift(start, end, now)}</time>
    </>
  )
}

export function WithdrawButton({ request, offer, label }: { request: SwapRequest; offer: Offer; label: string }) {
  const { org_id: orgId, conversation_id: conversationId, id } = offer
  const withdraw = () => dispatch('conversations/withdraw-shift-swap-conversation-offer', orgId, conversationId, id)
  return (
    <Button aria-describedby={getTitleId(offer)} isBusy={request.busyIds.includes(id)} onTap={withdraw}>
      {label}
    </Button>
  )
}

function Decisions({ swap, wantedPicks, busyIds, isCreator, isManager, offer }: SwapRequest & { offer: Offer }) {
  const { org_id: orgId, conversation_id: conversationId } = swap
  const about = { 'aria-describedby': getTitleId(offer) }
  const isPicked = swap.accepted_offer_id.includes(offer.id)
  const pick = () => dispatch('shift-swaps/set-picked', orgId, conversationId, offer.id, !isPicked)
  const approve = () => dispatch('conversations/approve-shift-swap-conversation-offer', orgId, conversationId, offer.id)
  return (
    <>
      {isCreator && isCover(offer) && <span className="row-label">Picked</span>}
      {isCreator && !isCover(offer) && (
        <Button
          {...about}
          aria-pressed={isPicked}
          isBusy={(wantedPicks[offer.id] ?? isPicked) !== isPicked}
          onTap={pick}
        >
          {isPicked ? 'Picked' : 'Pick'}
        </Button>
      )}
      {isManager && isViable(swap, offer) && (
        <Button {...about} isBusy={busyIds.includes(offer.id)} onTap={approve}>
          Approve
        </Button>
      )}
    </>
  )
}
