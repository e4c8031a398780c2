// Titles, polls and shift swaps. In the end, the client knows of them what the service knows.
import { expect } from 'vitest'
import { plain } from '../../../service/manner'
import { chatIds, userIds } from '../../../service/seed/ids'
import { getState } from '../../../src/core/store'
import type { ConversationWithRelated } from '../../../src/model/conversations/conversation'
import { getShiftSwapStateFlags } from '../../../src/model/conversations/shiftSwap'
import { findRecord } from '../../../src/state/cache'
import { findSelectedOrgState } from '../../../src/state/org/orgState'
import { pickFrom } from '../randomStory'
import { toComparable } from './comparing'
import { openConversation } from './reading'
import type { Part, World } from './world'

/** What people see of a conversation. */
function describe({
  conversation: { name, disable_replies },
  poll_conversation: poll,
  poll_conversation_votes: votes = [],
  shift_swap_conversation: swap,
  shift_swap_conversation_offers: offers = [],
}: Partial<ConversationWithRelated> & Pick<ConversationWithRelated, 'conversation'>) {
  return toComparable({
    // A service need not name a shift swap, nor say that it is active.
    name: swap ? null : name,
    disable_replies,
    options: poll?.option_descriptions,
    votes: Object.fromEntries((votes ?? []).map(({ user_id, vote }) => [user_id, vote])),
    swap: [getShiftSwapStateFlags(swap?.state), swap?.accepted_offer_id, swap?.approved_offer_id],
    offers: (offers ?? []).map(({ id }) => id),
  })
}

export function conversations(world: World): Part {
  const { data, callAs, network } = world
  const swapId = chatIds.saturdayShift

  return {
    steps: {
      'Ann opens the shift swap': () => openConversation(world, swapId),
      'somebody acts on a shift swap': async (pick) => {
        const { shift_swap_conversation_offers: offers = [] } = data.threads.get(swapId)?.pollOrSwap ?? {}
        const path = `conversations/${swapId}/shiftswap`
        const isPlain = network.service.manner === plain
        const offer = pickFrom(offers, pick)
        if (!offer || pick % 3 === 0) await callAs('ben', 'POST', `${path}/offer`, {})
        else if (pick % 3 === 1) await callAs('cara', 'POST', `${path}/accept`, [isPlain ? offer.id : offer.user_id])
        else if (offer.user_id === userIds.ben) await callAs('ben', 'DELETE', `${path}/offer/${offer.id}`)
      },
    },

    check() {
      const org = findSelectedOrgState(getState())
      for (const [id, { record, fetchedAt, isDoubted }] of org?.conversations.entries() ?? []) {
        const thread = data.threads.get(id)
        // What counts as old is asked for again before it is shown.
        if (!fetchedAt || isDoubted || !thread || thread.conversation.deleted_at) continue
        const known = {
          conversation: record,
          poll_conversation: findRecord(org?.pollConversations, id),
          poll_conversation_votes: [...(org?.pollConversationVotes.get(id)?.values() ?? [])].map(
            ({ record }) => record,
          ),
          shift_swap_conversation: org?.shiftSwapConversations.get(id),
          shift_swap_conversation_offers: org?.shiftSwapConversationOffers.get(id),
        }
        expect(describe(known), `conversation ${id}`).toEqual(describe({ ...thread, ...thread.pollOrSwap }))
      }
    },
  }
}
