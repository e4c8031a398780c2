// A shift swap: colleagues make offers, whoever asked picks among them, and a manager approves one.
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import type { Conversation } from '../../src/model/conversations/conversation'
import {
  getShiftSwapConversationName,
  getShiftSwapStateFlags,
  isViable,
  type ShiftSwapAction,
  type ShiftSwapConversation,
  type ShiftSwapInput,
  ShiftSwapOfferTimesSchema,
} from '../../src/model/conversations/shiftSwap'
import { type Uuid, uuid } from '../../src/model/schema'
import { broadcast } from '../broadcast'
import type { Thread } from '../data'
import { getGroupNode } from '../hierarchy'
import { refuse } from '../http'
import { type ConversationCall, inConversation, type OrgCall } from '../routing'
import { requireLive } from '../threads'

type Related = Thread['pollOrSwap']

function requireOrder(start: Date, end: Date): void {
  if (end <= start) refuse(400, 'The shift does not end after it starts')
}

export function withShiftSwap(
  former: Related,
  { org_id, id }: Pick<Conversation, 'org_id' | 'id'>,
  input: ShiftSwapInput,
): Related {
  const { group_id, function_id, shift_time, end_time, authority_role } = input
  requireOrder(shift_time, end_time)
  const swap: ShiftSwapConversation = {
    org_id,
    conversation_id: id,
    state: 'active',
    accepted_offer_id: [],
    approved_offer_id: null,
    swap_shift_time: null,
    swap_end_time: null,
    ...former.shift_swap_conversation,
    group_id,
    function_id,
    shift_time,
    end_time,
    authority_role: authority_role ?? 'manager',
  }
  return { shift_swap_conversation: swap, shift_swap_conversation_offers: former.shift_swap_conversation_offers ?? [] }
}

export function nameShiftSwap({ data, org }: OrgCall, { function_id, group_id }: ShiftSwapInput): string {
  const getGroup = (id: Uuid) => getGroupNode(data, org.id, id).group
  return getShiftSwapConversationName('active', getGroup(function_id), getGroup(group_id))
}

function getActiveSwap({ thread }: ConversationCall) {
  const { shift_swap_conversation: swap, shift_swap_conversation_offers: offers = [] } = thread.pollOrSwap
  if (!swap) refuse(400, 'Not a shift swap')
  requireLive(thread)
  if (!getShiftSwapStateFlags(swap.state).isActive) refuse(400, `The request is ${swap.state}`)
  const getOffer = (offerId: Uuid | undefined) =>
    offers.find(({ id }) => id === offerId) ?? refuse(404, 'No such offer')
  return { swap, offers, getOffer }
}

function requireRequester({ thread, me }: ConversationCall): void {
  if (thread.conversation.creator_id !== me) refuse(403, 'Only whoever asked for the swap may do that')
}

function publish(call: ConversationCall, action: ShiftSwapAction): void {
  const toggle = action === 'withdraw' ? 'offer' : action
  broadcast(call, call.thread, { toggle }, (body) => ['shift-swap-action', body])
}

export const shiftSwapRoutes = inConversation({
  'POST shiftswap/offer'(call) {
    const { thread, me } = call
    const { swap, offers } = getActiveSwap(call)
    const { swap_shift_time = null, swap_end_time = null } = call.body(ShiftSwapOfferTimesSchema)
    if (thread.conversation.creator_id === me) refuse(403, 'Nobody can take their own shift')
    if (swap_shift_time && swap_end_time) requireOrder(swap_shift_time, swap_end_time)
    else if (swap_shift_time || swap_end_time) refuse(400, 'A swap needs a start and an end')
    const { org_id, conversation_id } = swap
    const offer = { org_id, conversation_id, id: randomUUID(), user_id: me, swap_shift_time, swap_end_time }
    thread.pollOrSwap.shift_swap_conversation_offers = [...offers, offer]
    publish(call, 'offer')
    return ['ok', offer]
  },

  'DELETE shiftswap/offer/:offerId'(call) {
    const { swap, offers, getOffer } = getActiveSwap(call)
    const offer = getOffer(call.params.offerId)
    if (offer.user_id !== call.me) refuse(403, 'The offer is somebody else’s')
    call.thread.pollOrSwap.shift_swap_conversation_offers = offers.filter((other) => other !== offer)
    swap.accepted_offer_id = swap.accepted_offer_id.filter((id) => id !== offer.id)
    publish(call, 'withdraw')
  },

  'POST shiftswap/accept'(call) {
    const { swap, getOffer } = getActiveSwap(call)
    requireRequester(call)
    swap.accepted_offer_id = call.body(v.array(uuid)).map((id) => getOffer(id).id)
    publish(call, 'accept')
    return swap
  },

  'POST shiftswap/approve'(call) {
    const { swap, getOffer } = getActiveSwap(call)
    const { managerIds } = getGroupNode(call.data, call.org.id, swap.group_id)
    if (!managerIds.includes(call.me)) refuse(403, 'Not a manager of the shift’s group')
    const offer = getOffer(call.body(uuid))
    if (!isViable(swap, offer)) refuse(400, 'The offer was not picked')
    const { id, swap_shift_time, swap_end_time } = offer
    Object.assign(swap, { state: 'complete', approved_offer_id: id, swap_shift_time, swap_end_time })
    publish(call, 'approve')
    return swap
  },

  'POST shiftswap/cancel'(call) {
    const { swap } = getActiveSwap(call)
    requireRequester(call)
    swap.state = 'cancelled'
    publish(call, 'cancel')
    return swap
  },
})
