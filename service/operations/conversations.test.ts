import * as v from 'valibot'
import { expect, test } from 'vitest'
import { ConversationWithRelatedSchema } from '../../src/model/conversations/conversation'
import { ConversationParticipantSchema } from '../../src/model/conversations/participant'
import type { SignedInUser } from '../../test/support/standIn'
import { chatPath, orgPath, withStandIn } from '../fixture'
import { chatIds, userIds } from '../seed/ids'

const { signIn, listen } = withStandIn()

test('two people have one private chat, whoever opens it', async () => {
  const [ben, dan] = [await signIn('ben'), await signIn('dan')]
  const stream = await listen(dan)
  const open = async (from: SignedInUser, to: string) =>
    (await from.call(ConversationWithRelatedSchema, 'GET', `${orgPath}/private-conversations/${from.id}/${to}`))
      .conversation

  const created = await open(ben, dan.id)

  expect(created).toMatchObject({ type: 'private', participant_ids: new Set([ben.id, dan.id]) })
  expect(await open(dan, ben.id)).toEqual(created)
  // Arrays must match in length here, so this also proves that the second opening, from Dan's
  // side, announced nothing.
  expect(await stream.takeFrames()).toMatchObject([
    ['conversation-created', { 'feed-post': { conversation_id: created.id } }],
  ])
  expect((await open(ben, userIds.ann)).id).toBe(chatIds.annAndBen)
  // The pair of Ben and Ben collapses to a set of one, which gives a chat with oneself.
  expect((await open(ben, ben.id)).participant_ids).toEqual(new Set([ben.id]))
})

test('muting and archiving hold for that participant alone, and the role cannot be changed', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const change = { archived: true, mute: { all: true } }

  // The role is sent along to show that it is ignored: the reply still says 'participant'.
  const saved = await ben.call(ConversationParticipantSchema, 'POST', `${chatPath}/participants/${ben.id}`, {
    ...change,
    participant_data: { role: 'admin' },
  })
  // Opened after the change, so that the message is the only frame expected. Ann comes first, as
  // in the expected list below.
  const streams = [await listen(ann), await listen(ben)]
  await ann.sendMessage(chatIds.annAndBen, 'Are you there?')

  expect(saved).toMatchObject({ ...change, participant_data: { role: 'participant' } })
  expect(await Promise.all(streams.map((stream) => stream.takeFrames()))).toMatchObject([
    [['message', { muted: false, 'feed-post': { archived: false } }]],
    [['message', { muted: true, 'feed-post': { archived: true } }]],
  ])
})

test('asking by ids gives only the conversations that one takes part in', async () => {
  const cara = await signIn('cara')
  const ids = { 'conversation-ids': [chatIds.annAndBen, chatIds.benAndCara] }
  const bundles = await cara.call(v.array(ConversationWithRelatedSchema), 'POST', `${orgPath}/conversations`, ids)
  const rows = await cara.call(
    v.array(ConversationParticipantSchema),
    'POST',
    `${orgPath}/conversations/participants`,
    ids,
  )

  // Cara asks for two chats and gets one row. The chat of Ann and Ben is left out without an
  // error.
  expect(rows).toMatchObject([{ conversation_id: chatIds.benAndCara, participant_id: cara.id }])
  expect(bundles).toMatchObject([{ conversation: { id: chatIds.benAndCara }, conversation_participant: rows[0] }])
})

// An empty search matches everybody, so the first case shows the order by name and the limit. The
// other two show that case does not matter, and that a match has to begin where a word begins:
// 'WOJ' finds Tomasz, 'ojcik' does not.
test.each([
  ['q=&limit=3', ['ann', 'ben', 'cara']],
  ['q=WOJ', ['tomasz']],
  ['q=ojcik', []],
])('the participants for "%s" are %j', async (query, usernames) => {
  const ann = await signIn('ann')
  const path = `${orgPath}/conversations/${chatIds.eveningCrew}/participants?${query}`
  const rows = await ann.call(v.array(ConversationParticipantSchema), 'GET', path)
  expect(rows.map((row) => row.org_user_denorm?.username)).toEqual(usernames)
})
