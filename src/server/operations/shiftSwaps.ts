// The steps of a shift swap: colleagues offer, its creator picks offers, a manager approves one.
import {
  ShiftSwapConversationSchema,
  ShiftSwapOfferReplySchema,
  type ShiftSwapOfferTimes,
} from '../../model/conversations/shiftSwap'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { one } from '../replies'
import { request, tell } from '../transport'
import { belowConversation, type InConversation } from './params'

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

  'accept-shift-swap-conversation-offers': ({ offerIds, ...swap }: InConversation & { offerIds: readonly Uuid[] }) =>
    decide(swap, 'accept', offerIds),

  'approve-shift-swap-offer': ({ offerId, ...swap }: InConversation & { offerId: Uuid }) =>
    decide(swap, 'approve', offerId),

  'cancel-shift-swap-conversation': (swap: InConversation) => decide(swap, 'cancel'),
}
