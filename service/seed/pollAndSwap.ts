// The polls and the shift swap among the sample chats.
import type { Uuid } from '../../src/model/schema'
import type { Thread } from '../data'
import { chatIds, fixedId, groupIds, type Person, userIds } from './ids'
import { getPicturePath, type Picture } from './pictures'

type Ids = { org_id: Uuid; conversation_id: Uuid }

interface SamplePoll {
  endsInDays?: number
  options: { description: string; voters: Person[]; picture?: Picture }[]
}

const polls: Record<Uuid, SamplePoll> = {
  [chatIds.crewDinner]: {
    endsInDays: 2,
    options: [
      { description: 'Thursday, straight after the last sailing', voters: ['cara'] },
      { description: 'Friday, from eight', voters: ['ben', 'samira', 'yusuf'] },
      { description: 'I am at sea 🌊', voters: ['tomasz'] },
    ],
  },
  [chatIds.newFerryName]: {
    options: [
      { description: 'Morning Light', voters: ['ann', 'tomasz'], picture: 'morning' },
      { description: 'Evening Star', voters: ['cara'], picture: 'sunset' },
      { description: 'Skarvik II', voters: [] },
    ],
  },
  [chatIds.winterJackets]: {
    endsInDays: -1,
    options: [
      { description: 'Orange', voters: ['ben', 'yusuf'] },
      { description: 'Yellow', voters: ['cara'] },
    ],
  },
}

function inDays(start: Date, days: number, hour: number): Date {
  return new Date(start.getFullYear(), start.getMonth(), start.getDate() + days, hour)
}

export function createPoll(ids: Ids, start: Date): Thread['pollOrSwap'] {
  const { endsInDays, options: given = [] } = polls[ids.conversation_id] ?? {}
  const options = given.map((option, i) => ({ ...option, id: fixedId('option', i + 1) }))
  const byOption = <T>(getValue: (option: (typeof options)[number]) => T) =>
    Object.fromEntries(options.map((option) => [option.id, getValue(option)]))
  return {
    poll_conversation: {
      ...ids,
      poll_type: 'poll',
      poll_time: endsInDays === undefined ? null : inDays(start, endsInDays, 18),
      show_votes: true,
      completed: false,
      option_ids: options.map(({ id }) => id),
      option_descriptions: byOption(({ description }) => description),
      option_pic_urls: byOption(({ picture }) => (picture ? getPicturePath(picture) : null)),
      results: byOption(({ voters }) => voters.length),
    },
    poll_conversation_votes: options.flatMap(({ id, voters }) =>
      voters.map((person) => {
        return {
          ...ids,
          user_id: userIds[person],
          vote: id,
          vote_timeuuid: null,
          vote_timestamp: inDays(start, -1, 15),
        }
      }),
    ),
  }
}

export function createShiftSwap(ids: Ids, start: Date): Thread['pollOrSwap'] {
  const nothingInReturn = { swap_shift_time: null, swap_end_time: null }
  return {
    shift_swap_conversation: {
      ...ids,
      ...nothingInReturn,
      group_id: groupIds.harbour,
      function_id: groupIds.deck,
      shift_time: inDays(start, 4, 6),
      end_time: inDays(start, 4, 14),
      authority_role: 'manager',
      state: 'active',
      accepted_offer_id: [],
      approved_offer_id: null,
    },
    shift_swap_conversation_offers: [
      { ...ids, ...nothingInReturn, id: fixedId('offer', 1), user_id: userIds.ben },
      {
        ...ids,
        swap_shift_time: inDays(start, 6, 14),
        swap_end_time: inDays(start, 6, 22),
        id: fixedId('offer', 2),
        user_id: userIds.dan,
      },
    ],
  }
}
