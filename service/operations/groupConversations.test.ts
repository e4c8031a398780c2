/*
 * Takes group chats, polls and shift swaps through their routes as several people of the seeded
 * org. Each test makes a conversation or uses a seeded one, acts on it, and checks the replies,
 * the status of refused calls and often the frames pushed to others. People whose frames are read
 * come from `connect`, the others from `signIn`. Where a whole list of frames is compared, earlier
 * ones are taken first, because `toMatchObject` also compares the length of arrays.
 */
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { expect, test } from 'vitest'
import { GetConversationAddresseesOkResponseSchema } from '../../src/model/api/addressees'
import { ConversationOkResponseSchema } from '../../src/model/api/groupConversations'
import { ConversationAddresseeSchema } from '../../src/model/conversations/addressee'
import { ConversationWithRelatedSchema } from '../../src/model/conversations/conversation'
import { ConversationParticipantSchema } from '../../src/model/conversations/participant'
import { PollConversationVoteSchema } from '../../src/model/conversations/poll'
import { ShiftSwapConversationSchema, ShiftSwapOfferReplySchema } from '../../src/model/conversations/shiftSwap'
import type { SignedInUser } from '../../test/support/standIn'
import { getCounts, getFeed, orgPath, withStandIn } from '../fixture'
import { chatIds, groupIds, userIds } from '../seed/ids'

const { signIn, connect } = withStandIn()

const pathOf = (id: string) => `${orgPath}/conversations/${id}`
const user = (id: string) => ({ type: 'user', id })

/**
 * `fields` is spread last, so a test can replace any default, such as the single addressee. The
 * `client_id` is new for each call unless the test gives its own, which is how a repeated request
 * is made.
 */
async function create(author: SignedInUser, fields: object) {
  const body = { client_id: randomUUID(), title: 'Rope order', addressees: [user(userIds.cara)], ...fields }
  return (await author.call(ConversationOkResponseSchema, 'POST', `${orgPath}/conversations/create`, body)).value
}

const upsert = (author: SignedInUser, body: object) =>
  author.call(ConversationWithRelatedSchema, 'POST', `${orgPath}/conversations/upsert`, body)

test('a chat reaches the people of its addressees, once, however often it is asked for', async () => {
  const [ben, cara, ann] = [await signIn('ben'), await connect('cara'), await connect('ann')]
  // Reads as harbour and (deck or galley): being in the harbour group is not enough, one of the
  // other two is needed as well.
  const intersection = { type: 'intersection', data: ['and', groupIds.harbour, ['or', groupIds.deck, groupIds.galley]] }
  const request = { client_id: randomUUID(), addressees: [intersection] }

  const { conversation } = await create(ben, request)

  // The same author with the same `client_id` gets the first conversation back. Cara's single
  // frame below shows that the repeat is not announced again.
  expect((await create(ben, request)).conversation).toEqual(conversation)
  // The `client_id` belongs to whoever used it first, so the same request from another person is a
  // conflict.
  await expect(create(cara, request)).rejects.toThrow('409')
  expect([await cara.takeFrames(), await ann.takeFrames()]).toMatchObject([
    [['conversation-created', { muted: false, 'feed-post': { conversation_id: conversation.id } }]],
    [],
  ])
  const rows = await cara.call(v.array(ConversationParticipantSchema), 'GET', `${pathOf(conversation.id)}/participants`)
  const roles = new Map(rows.map((row) => [row.participant_id, row.participant_data?.role]))
  // Ben is not named in the request; he is an admin because the creator is added to the
  // addressees. Tomasz has no row at all, which gives undefined.
  expect([ben.id, userIds.samira, userIds.tomasz].map((id) => roles.get(id))).toEqual([
    'admin',
    'participant',
    undefined,
  ])
})

test('whoever is added gets the chat, and whoever is removed loses it with its counts', async () => {
  const [ben, cara, dan] = [await signIn('ben'), await connect('cara'), await connect('dan')]
  const { id } = (await create(ben, {})).conversation
  // The mention gives Cara something to count, so that the empty counts further down mean they
  // were removed.
  await ben.sendMessage(id, `@${cara.id}, how many metres?`)
  await cara.takeFrames()
  const change = (by: SignedInUser, body: object) =>
    by.call(GetConversationAddresseesOkResponseSchema, 'POST', `${pathOf(id)}/addressees`, body)

  // One request both adds and removes, so Dan's arrival and Cara's leaving come from the same
  // change.
  const reply = await change(ben, { add: [user(dan.id)], remove: [user(cara.id)] })

  expect(reply.params).toMatchObject({ path: { 'conversation-id': id } })
  expect((await cara.takeFrames()).at(-1)).toMatchObject(['conversation-deleted', { 'deleted-conversation-id': id }])
  expect(await getCounts(cara, id)).toEqual({})
  await expect(cara.sendMessage(id, 'Hello?')).rejects.toThrow('403')
  expect((await dan.takeFrames())[0]).toMatchObject(['conversation-created', { muted: false }])

  // Ben is the only admin at this point and his removal is refused. It goes through below, once
  // Dan has been made an admin and asks for it.
  await expect(change(ben, { remove: [user(ben.id)] })).rejects.toThrow('400')
  await change(ben, { change: [{ ...user(dan.id), role: 'admin' }] })
  // Cara went in the first change, so with Ben gone Dan is the only addressee left.
  expect((await change(dan, { remove: [user(ben.id)] })).value.addressees).toMatchObject([{ addressee_id: dan.id }])
})

test('a retired chat lies in the archive and takes no messages, until an edit revives it', async () => {
  const [ben, cara] = [await signIn('ben'), await connect('cara')]
  const { id } = (await create(ben, {})).conversation
  await cara.takeFrames()

  await ben.call(ConversationOkResponseSchema, 'DELETE', pathOf(id))

  // A retired chat is announced with its archived post, unlike the removal of one person, which
  // carries a `deleted-conversation-id`.
  expect(await cara.takeFrames()).toMatchObject([['conversation-deleted', { 'feed-post': { archived: true } }]])
  // The plus stands for a space in a query string, so this looks for the default title, "Rope
  // order", without regard to case.
  expect(await getFeed(cara, 'messages', 'archived=yes&q=rope+order')).toHaveLength(1)
  await expect(cara.sendMessage(id, 'Too late')).rejects.toThrow('403')

  // The same edit renames and revives, so the new name must already be in the frame that brings
  // the chat back. That frame is muted, unlike the one for a newly added person.
  await ben.call(ConversationOkResponseSchema, 'PUT', pathOf(id), { title: 'More rope', revive: true })
  const conversation = { name: 'More rope', deleted_at: null }
  expect(await cara.takeFrames()).toMatchObject([
    [
      'conversation-created',
      { muted: true, 'feed-post': { archived: false }, 'conversation-and-related': { conversation } },
    ],
  ])
  await expect(cara.sendMessage(id, 'In time')).resolves.toBeDefined()
})

test('saving a chat whole replaces its addressees and keeps their roles', async () => {
  const ben = await signIn('ben')
  // The list as created is Cara as admin, Ann, and then Ben, who is added as the creator.
  const { conversation } = await create(ben, {
    addressees: [{ ...user(userIds.cara), role: 'admin' }, user(userIds.ann)],
  })

  // `user_ids` and `group_ids` carry no roles. Cara is still an admin afterwards because her
  // former entry is reused, Ann goes because she is not listed, and Ben stays last although he is
  // not listed either.
  await upsert(ben, { conversation: { ...conversation, user_ids: [userIds.cara], group_ids: [groupIds.galley] } })

  expect(
    await ben.call(v.array(ConversationAddresseeSchema), 'GET', `${pathOf(conversation.id)}/addressees`),
  ).toMatchObject([
    { addressee_id: userIds.cara, addressee_role: 'admin' },
    { addressee_id: groupIds.galley, addressee_type: 'group' },
    { addressee_id: ben.id, addressee_role: 'admin' },
  ])
})

test('each person has one vote, which goes with its option, and none after the deadline', async () => {
  const [ben, cara] = [await connect('ben'), await signIn('cara')]
  const { conversation, content } = await create(ben, {
    content: { poll: { options: [{ name: 'Hemp' }, { name: 'Nylon' }] } },
  })
  // Relies on the option ids coming back in the order in which the options were sent.
  const [hemp = '', nylon = ''] = content?.poll?.option_ids ?? []
  const vote = (option: string) =>
    cara.call(PollConversationVoteSchema, 'POST', `${pathOf(conversation.id)}/poll/vote`, option)

  // Two votes by one person: the second takes the place of the first, which leaves Hemp at 0 and
  // Nylon at 1 rather than one each.
  await vote(hemp)
  await vote(nylon)

  const results = { [hemp]: 0, [nylon]: 1 }
  expect((await ben.takeFrames()).at(-1)).toMatchObject([
    'vote',
    {
      'feed-post': { conversation_recent_messages: ['poll', { results }] },
      'conversation-and-related': { poll_conversation_votes: [{ user_id: cara.id, vote: nylon }] },
    },
  ])
  await expect(vote(randomUUID())).rejects.toThrow('404')

  // Hemp is kept by its id and Nylon is left out, so Cara's vote goes with the option it was for.
  // A deadline at the epoch has long passed, which makes the poll completed.
  const poll = { options: [{ id: hemp, name: 'Hemp' }], deadline: new Date(0) }
  await ben.call(ConversationOkResponseSchema, 'PUT', pathOf(conversation.id), { content: { poll } })
  expect((await ben.takeFrames()).at(-1)?.[1]).toMatchObject({
    'conversation-and-related': { poll_conversation: { completed: true }, poll_conversation_votes: [] },
  })
  // Hemp still exists, so the refusal can only come from the deadline; an unknown option gives
  // 404, as above.
  await expect(vote(hemp)).rejects.toThrow('400')
})

test('a swap is offered by a colleague, picked by whoever asked, and approved by a manager', async () => {
  const [ann, ben, cara] = [await signIn('ann'), await signIn('ben'), await connect('cara')]
  const [start, end] = [new Date('2040-05-01T06:00Z'), new Date('2040-05-01T14:00Z')]
  // Addresses a whole location, which needs no permission to create group conversations for a
  // swap. The name is sent as null because the server composes it from the function and the group.
  const { conversation } = await upsert(cara, {
    conversation: { type: 'shiftswap', name: null, user_ids: [], group_ids: [groupIds.harbour] },
    shift_swap_conversation: {
      group_id: groupIds.harbour,
      function_id: groupIds.deck,
      shift_time: start,
      end_time: end,
    },
  })
  const path = `${pathOf(conversation.id)}/shiftswap`
  const act = (by: SignedInUser, action: string, body?: unknown) =>
    by.call(ShiftSwapConversationSchema, 'POST', `${path}/${action}`, body)
  const times = { swap_shift_time: start, swap_end_time: end }
  // The reply is a pair, and the offer is its second part.
  const [, offer] = await ben.call(ShiftSwapOfferReplySchema, 'POST', `${path}/offer`, times)

  // The steps must come in order: a manager cannot approve an offer that has not been accepted
  // yet.
  await expect(act(ann, 'approve', offer.id)).rejects.toThrow('400')
  await expect(act(ben, 'accept', [offer.id])).rejects.toThrow('403')
  // Ben's id is a well-formed id but not that of an offer, so this gets past the check of the body
  // and fails on the lookup.
  await expect(act(cara, 'accept', [ben.id])).rejects.toThrow('404')
  await act(cara, 'accept', [offer.id])
  // Having asked for the swap and picked the offer does not entitle Cara to approve it.
  await expect(act(cara, 'approve', offer.id)).rejects.toThrow('403')
  const swap = await act(ann, 'approve', offer.id)

  expect(conversation.name).toBe('Deck crew needed at Skarvik harbour')
  expect(swap).toMatchObject({ state: 'complete', approved_offer_id: offer.id, ...times })
  expect((await cara.takeFrames()).at(-1)).toMatchObject([
    'shift-swap-action',
    { 'conversation-and-related': { shift_swap_conversation: swap, shift_swap_conversation_offers: [offer] } },
  ])
  // A complete swap is final, even for the person who asked for it.
  await expect(act(cara, 'cancel')).rejects.toThrow('400')
})

test('only its maker withdraws an offer, and it is then no longer picked', async () => {
  const [cara, dan] = [await signIn('cara'), await signIn('dan')]
  const path = `${pathOf(chatIds.saturdayShift)}/shiftswap`
  const [, offer] = await dan.call(ShiftSwapOfferReplySchema, 'POST', `${path}/offer`, {})
  await cara.call(ShiftSwapConversationSchema, 'POST', `${path}/accept`, [offer.id])

  const statuses = []
  // The calls run one after the other because each answer depends on the one before: Cara may not
  // withdraw Dan's offer although she accepted it, Dan may, and his second try finds nothing.
  for (const by of [cara, dan, dan]) statuses.push((await by.request('DELETE', `${path}/offer/${offer.id}`)).status)

  expect(statuses).toEqual([403, 200, 404])
  // The offer was accepted above, so the empty list shows that withdrawing it did not leave a
  // dangling id behind.
  expect(await cara.call(ShiftSwapConversationSchema, 'POST', `${path}/cancel`)).toMatchObject({
    state: 'cancelled',
    accepted_offer_id: [],
  })
})
