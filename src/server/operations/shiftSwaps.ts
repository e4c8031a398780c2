// The steps of a shift swap: colleagues offer, its creator picks offers, a manager approves one.
import { isRefusal } from '../../model/api/failure'
import {
  type ShiftSwapConversationOffer,
  ShiftSwapConversationSchema,
  ShiftSwapOfferReplySchema,
  type ShiftSwapOfferTimes,
} from '../../model/conversations/shiftSwap'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { ApiError } from '../apiError'
import { one } from '../replies'
import { request, tell } from '../transport'
import { belowConversation, type InConversation } from './params'

type Offer = Pick<ShiftSwapConversationOffer, 'id' | 'user_id'>

function decide(swap: InConversation, step: 'accept' | 'approve' | 'cancel', body?: Uuid | readonly Uuid[]) {
  return request('POST', belowConversation(swap, path`shiftswap/${step}`), { body }).then(
    one(ShiftSwapConversationSchema),
  )
}

export const shiftSwapOperations = {
  /** An offer without times takes the shift as it was posted. */
  'make-shift-swap-conversation-offer': ({ offer, ...swap }: InConversation & { offer: ShiftSwapOfferTimes }) =>
    request('POST', belowConversation(swap, path`shiftswap/offer`), { body: offer }).then(
      one(ShiftSwapOfferReplySchema),
    ),

  'withdraw-shift-swap-conversation-offer': ({ offerId, ...swap }: InConversation & { offerId: Uuid }) =>
    tell('DELETE', belowConversation(swap, path`shiftswap/offer/${offerId}`)),

  /** One service knows the picked offers by their own ids, another by those of the people who have made them. */
  async 'accept-shift-swap-conversation-offers'({ offers, ...swap }: InConversation & { offers: readonly Offer[] }) {
    const ids = offers.map(({ id }) => id)
    try {
      const reply = await decide(swap, 'accept', ids)
      if (ids.length === 0 || ids.some((id) => reply.accepted_offer_id.includes(id))) return reply
    } catch (error) {
      if (ids.length === 0 || !(error instanceof ApiError && isRefusal(error.failure))) throw error
    }
    return decide(
      swap,
      'accept',
      offers.map(({ user_id }) => user_id),
    )
  },

  'approve-shift-swap-offer': ({ offerId, ...swap }: InConversation & { offerId: Uuid }) =>
    decide(swap, 'approve', offerId),

  'cancel-shift-swap-conversation': (swap: InConversation) => decide(swap, 'cancel'),
}
