// A request for a swap as one user sees it, and what follows from that for its offers.
import {
  isViable,
  type ShiftSwapConversationOffer as Offer,
  type ShiftSwapConversation,
} from '../../model/conversations/shiftSwap'
import { formatDayOfAnyYear, formatHourMinute } from '../../model/dates'
import type { Uuid } from '../../model/schema'
import type { ShowMessagesView } from '../../state/org/showMessagesView'

export type PanelView = NonNullable<ShowMessagesView['shiftSwap']['view']>

export interface SwapRequest {
  swap: ShiftSwapConversation
  offers: Offer[]
  ownOffers: Offer[]
  approvedOffer: Offer | undefined
  /** By offer: whether it will be picked once the service has answered. */
  wantedPicks: Readonly<Record<Uuid, boolean>>
  /** The ids of the swap and of the offers for which another request is under way. */
  busyIds: Uuid[]
  isActive: boolean
  isCreator: boolean
  /** Of the shift's location. */
  isManager: boolean
}

export function formatShift(start: Date, end: Date | null, now: Date): string {
  return `${formatDayOfAnyYear(start, now)}, ${formatHourMinute(start)} - ${formatHourMinute(end) ?? ''}`
}

export function getOffersTitle({ swap, offers, approvedOffer, isCreator, isManager }: SwapRequest): string {
  if (!isManager) return isCreator ? 'Pick viable swaps' : 'Your offers'
  if (swap.state === 'complete') return approvedOffer?.swap_shift_time ? 'Swap approved' : 'Cover approved'
  const hasViable = offers.some((offer) => isViable(swap, offer))
  if (swap.state === 'cancelled') return hasViable ? 'Viable offers' : 'Unviable offers'
  return hasViable ? 'Approve a viable offer' : 'unviable offers'
}
