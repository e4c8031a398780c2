/*
 * These tests follow activity entries from the message or reaction that causes them to the badge
 * count, and check that entry, count and frame agree. They mostly work in one chat, where Ben or
 * Cara act and the other watches, and start from a chat without badges for them. An entry's `read`
 * flag and its badge are two states: marking changes both, while clearing a count takes only the
 * badge. People whose frames matter come in through `connect`, the others through `signIn`.
 */
import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { expect, test } from 'vitest'
import { ActivityNotificationsResponseSchema, SingleActivityResponseSchema } from '../../src/model/api/activity'
import { ConversationMessageSchema } from '../../src/model/conversations/message'
import { ConversationReactionsSummarySchema } from '../../src/model/conversations/reaction'
import type { SignedInUser } from '../../test/support/standIn'
import { getActivity, getCounts, getFeed, orgPath, withStandIn } from '../fixture'
import { chatIds, orgIds } from '../seed/ids'

const { signIn, connect } = withStandIn()

const chatId = chatIds.lostProperty
const chatPath = `${orgPath}/conversations/${chatId}`
const activityPath = (user: SignedInUser) => `${orgPath}/org-users/${user.id}/activity-notifications`
/**
 * The list covers the whole org, so entries from other conversations are filtered out before
 * anything is compared.
 */
const getEntries = async (user: SignedInUser) =>
  (await getActivity(user)).filter((entry) => entry.conversation_id === chatId)
const getBadge = async (user: SignedInUser) => (await getCounts(user, chatId))['conversation-activity'] ?? 0

/**
 * With a tag the reaction is set, without one it is taken back. In the second case `tag &&` also
 * leaves the request without a body.
 */
function react(user: SignedInUser, path: string, tag?: string) {
  const method = tag ? 'POST' : 'DELETE'
  return user.call(
    ConversationReactionsSummarySchema,
    method,
    `${path}/reactions/${user.id}`,
    tag && { reaction_tag: tag },
  )
}

test('mentions and replies make one entry each, which follows the message’s edit and deletion', async () => {
  const [ann, ben, cara] = [await signIn('ann'), await signIn('ben'), await connect('cara')]
  const question = await ann.sendMessage(chatId, 'Who drills next?')
  // One message tries three cases: Cara is mentioned twice, Ben mentions himself, and Ann is the
  // one replied to.
  const answer = await ben.call(ConversationMessageSchema, 'POST', `${chatPath}/messages`, {
    client_id: randomUUID(),
    body: `@${cara.id} or @${cara.id}, not @${ben.id}`,
    reply_to: { id: question.id, author_id: ann.id },
  })
  // Ann gets 1 for the reply, Cara 1 in spite of two mentions, and Ben nothing for his own name.
  expect(await Promise.all([ann, ben, cara].map(getBadge))).toEqual([1, 0, 1])

  await ben.editMessage(answer, `@${cara.id}`)
  expect(await getEntries(cara)).toMatchObject([{ read: false, details: ['message', { message_body: `@${cara.id}` }] }])

  // Throws away the frames so far, so that the next call returns those of the deletion alone.
  await cara.takeFrames()
  await ben.deleteMessage(answer)
  // The order matters: the entry goes first, then the count falls to 0, and the message frame
  // comes last.
  expect(await cara.takeFrames()).toMatchObject([
    ['user-activity-notifications-deleted', [{ message_id: answer.id }]],
    ['user-notifications-updated', [{ object_type: 'conversation-activity', notification_count: 0 }]],
    ['message', {}],
  ])
  expect(await getEntries(ann)).toEqual([])
})

test('a person has one reaction to a message, and its author one entry about it', async () => {
  const [ben, cara] = [await connect('ben'), await signIn('cara')]
  const path = `${chatPath}/messages/${(await ben.sendMessage(chatId, 'Three minutes flat')).id}`

  await react(cara, path, 'like')
  await react(ben, path, 'laugh')
  // Replaces Cara's 'like', so the sum below has 'clap' and Ben's 'laugh' at 1 each and no 'like'.
  const summary = await react(cara, path, 'clap')

  expect(summary.reactions).toEqual({ clap: 1, laugh: 1 })
  // The summary is the same for everybody, but the tag beside it is the receiver's own: 'laugh'
  // for Ben here, 'clap' for Cara in the list below.
  expect((await ben.takeFrames()).at(-1)).toMatchObject([
    'conversation-message-reactions',
    { 'reactions-summary': summary, 'participant-reaction-tag': 'laugh' },
  ])
  const [seen] = await cara.call(v.array(ConversationMessageSchema), 'GET', `${chatPath}/messages`)
  expect(seen).toMatchObject({ reactions_summary: summary, participant_reaction_tag: 'clap' })
  // Ben has a single entry, showing Cara's latest tag. His reaction to his own message made none.
  expect(await getEntries(ben)).toMatchObject([{ details: ['message-reaction', { reaction_tag: 'clap' }] }])

  expect((await react(cara, path)).reactions).toEqual({ laugh: 1 })
  // Taking the reaction back removes the entry together with its badge.
  expect([await getEntries(ben), await getBadge(ben)]).toEqual([[], 0])
})

test('a reaction to a post shows in the feeds, and in its author’s activity', async () => {
  const [ben, dan] = [await connect('ben'), await signIn('dan')]
  const [post] = await getFeed(ben, 'news', 'q=gritting')

  const { reactions } = await react(dan, `${orgPath}/conversations/${post?.conversation_id}`, 'sad')

  // Only 'sad' is pinned, because the post may have other reactions from the seed. The frame is
  // then compared with the whole reply.
  expect(reactions).toMatchObject({ sad: 1 })
  expect(await ben.takeFrames()).toMatchObject([
    [
      'conversation-reactions',
      {
        'feed-post': { conversation_reactions: reactions, participant_reaction_tag: null },
        'user-activity-notifications-updated': [{ details: ['reaction', { author_id: dan.id }] }],
      },
    ],
  ])
})

test('marking entries moves the count with them; "all" stops at the entry that it names', async () => {
  const [ben, cara] = [await signIn('ben'), await signIn('cara')]
  // Sent one after another, as the order of the entries has to be certain for the next step.
  for (const word of ['one', 'two', 'three']) await ben.sendMessage(chatId, `@${cara.id} ${word}`)
  // Entries come newest first, so the skipped one is 'three', `middle` is 'two' and `oldest` is
  // 'one'.
  const [, middle, oldest] = (await getEntries(cara)).map((entry) => entry.notification_timeuuid)
  const mark = (as: string, body: object) =>
    cara.call(ActivityNotificationsResponseSchema, 'POST', `${activityPath(cara)}/${as}`, body)
  const getMarks = async () => (await getEntries(cara)).map(({ read }) => read)

  // The named entry is included: 'two' and 'one' become read, and 'three' keeps the badge at 1.
  await mark('read', { before: middle })
  expect([await getMarks(), await getBadge(cara)]).toEqual([[false, true, true], 1])

  // 'one' joins 'three' as unread, which makes the count 2.
  expect(await mark('unread', { 'notification-ids': [oldest] })).toMatchObject({
    'notification/values': [{ notification_timeuuid: oldest, read: false }],
    'notification/counts': [{ object_id: chatId, notification_count: 2 }],
  })
  // The id exists but belongs to Cara, so for Ben it is not found.
  await expect(
    ben.call(v.unknown(), 'POST', `${activityPath(ben)}/read`, { 'notification-ids': [oldest] }),
  ).rejects.toThrow('404')

  // Clears the count while 'three' and 'one' stay unread. The next mention must therefore bring
  // the badge to 1, not to 3.
  await cara.request('POST', `users/${cara.id}/notifications/${orgIds.ferries}/conversation-activity/${chatId}`, {})
  await ben.sendMessage(chatId, `@${cara.id} four`)
  expect(await getBadge(cara)).toBe(1)

  // Null sets no limit, so all four entries become read.
  await mark('read', { before: null })
  expect([await getMarks(), await getBadge(cara)]).toEqual([[true, true, true, true], 0])
})

test('muting an entry mutes its conversation', async () => {
  const [ben, cara] = [await signIn('ben'), await connect('cara')]
  await ben.sendMessage(chatId, `@${cara.id} ready?`)
  const [entry] = await getEntries(cara)

  const reply = await cara.call(SingleActivityResponseSchema, 'POST', `${activityPath(cara)}/mute`, {
    'notification-timeuuid': entry?.notification_timeuuid,
  })
  // Mentions nobody, so Cara's last frame is the plain message, now marked as muted.
  await ben.sendMessage(chatId, 'Now')

  expect(reply).toMatchObject({ notification: { muted: true }, 'conversation-participant': { mute: { all: true } } })
  expect((await cara.takeFrames()).at(-1)).toMatchObject(['message', { muted: true }])
})
