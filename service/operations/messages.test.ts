import { randomUUID } from 'node:crypto'
import * as v from 'valibot'
import { expect, test } from 'vitest'
import { ConversationMessageSchema, SentMessageSchema } from '../../src/model/conversations/message'
import { ConversationParticipantSchema } from '../../src/model/conversations/participant'
import type { SignedInUser } from '../../test/support/standIn'
import { chatPath, getCounts, getFeed, withStandIn } from '../fixture'
import { annAndBenLines } from '../seed/annAndBen'
import { chatIds, orgIds } from '../seed/ids'

const { signIn, listen } = withStandIn()

const getMessages = (user: SignedInUser, query = '') =>
  user.call(v.array(ConversationMessageSchema), 'GET', `${chatPath}/messages?${query}`)

/**
 * A chat without a count entry reads as 0, so the tests need not tell a missing count from a
 * cleared one.
 */
const getUnreadCount = async (user: SignedInUser) => (await getCounts(user, chatIds.annAndBen)).conversation ?? 0
const getTopChat = async (user: SignedInUser) =>
  (await getFeed(user, 'messages', 'sort=last-message-time&archived=no'))[0]

test('pages come newest first and lie directly next to their cursor', async () => {
  const ann = await signIn('ann')
  // The seed lists its lines in the order of sending, so the reversed list is what the three pages
  // must add up to: 25 + 25 + 10 = 60 texts.
  const newestFirst = annAndBenLines.map(([, , text]) => text).reverse()

  const first = await getMessages(ann)
  // The cursor is the last message of the page before and is not part of the next page. A repeated
  // or skipped row would break the comparison with the full list.
  const second = await getMessages(ann, `limit=25&before-message-id=${first.at(-1)?.id}`)
  const third = await getMessages(ann, `limit=25&before-message-id=${second.at(-1)?.id}`)
  expect([first.length, second.length, third.length]).toEqual([25, 25, 10])
  expect([...first, ...second, ...third].map(({ body }) => body)).toEqual(newestFirst)

  // Paging upwards from the third page must give the 25 messages right above the cursor, which is
  // the second page, and not the 25 newest ones.
  expect(await getMessages(ann, `after-message-id=${third[0]?.id}`)).toEqual(second)
  expect(await getMessages(ann, `after-message-id=${first[0]?.id}`)).toEqual([])
})

test('a message reaches every socket of every participant, counts for the others, and lifts the chat', async () => {
  const [ann, ben, cara] = [await signIn('ann'), await signIn('ben'), await signIn('cara')]
  // Ben listens on two sockets to show that both get the frame. Cara is no participant and must
  // hear nothing.
  const streams = await Promise.all([ann, ben, ben, cara].map(listen))
  // The chat must not be on top beforehand, or the check at the end would prove no lift.
  expect((await getTopChat(ben))?.conversation_id).not.toBe(chatIds.annAndBen)

  const sent = await ann.sendMessage(chatIds.annAndBen, 'Save me a slice')

  // What a receiver should get: the counts differ from person to person, the message does not.
  // `toMatchObject` lets the real frame hold further fields.
  const frame = (receiver: SignedInUser, counts: object | null) => [
    'message',
    {
      notification_user_id: receiver.id,
      muted: false,
      'user-notifications-updated': counts,
      'conversation-message': sent,
      'author-org-user': { user_id: ann.id },
      'feed-tags': ['messages'],
      'feed-post': { participant_id: receiver.id, feed_tag: 'messages', conversation_last_message_id: sent.id },
    },
  ]
  const forBen = frame(ben, [{ object_type: 'conversation', object_id: chatIds.annAndBen, notification_count: 1 }])
  const heard = await Promise.all(streams.map((stream) => stream.takeFrames()))
  // The order is that of the sockets above: Ann, Ben twice, Cara. Ann gets null for the counts
  // because her own message raises nothing for her.
  expect(heard).toMatchObject([[frame(ann, null)], [forBen], [forBen], []])
  // Ann's four come from the seed, and sending neither adds to them nor clears them. Ben starts
  // without a count and gets his first.
  expect([await getUnreadCount(ann), await getUnreadCount(ben)]).toEqual([4, 1])
  expect((await getTopChat(ben))?.conversation_id).toBe(chatIds.annAndBen)
  expect((await getMessages(ben))[0]).toEqual(sent)
})

test('a client id is stored once, and belongs to whoever used it first', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  // The body names Ben as the author even when Ann sends it. The stored author must still be the
  // person signed in.
  const message = { client_id: randomUUID(), body: 'Hello', author_id: ben.id }
  const send = (user: SignedInUser) => user.call(SentMessageSchema, 'POST', `${chatPath}/messages`, message)

  const sent = await send(ann)

  expect(sent).toMatchObject({ client_id: message.client_id, author_id: ann.id })
  // The repeat must return the first message, and Ben's count below stays at 1 because nothing was
  // published a second time.
  expect(await send(ann)).toEqual(sent)
  expect(await getUnreadCount(ben)).toBe(1)
  await expect(send(ben)).rejects.toThrow('409')
})

test('a reply quotes what was written, whatever its author sends', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const { id, author_id, body } = await ann.sendMessage(chatIds.annAndBen, 'I stay')
  // The reply carries a false author and a false text next to the quoted id. Only the id may have
  // an effect.
  const reply = (quotedId: string) =>
    ben.call(SentMessageSchema, 'POST', `${chatPath}/messages`, {
      client_id: randomUUID(),
      body: 'Really?',
      reply_to: { id: quotedId, author_id: ben.id, body: 'I quit' },
    })
  expect((await reply(id)).reply_to).toMatchObject({ id, author_id, body })
  // An id that is not in the thread does not stop the reply; it is stored without a quote.
  expect((await reply(randomUUID())).reply_to).toBeNull()
})

test('messages sent at the same moment are not lost between pages', async () => {
  const ann = await signIn('ann')
  await Promise.all(Array.from({ length: 30 }, (_, i) => ann.sendMessage(chatIds.annAndBen, `Number ${i}`)))
  // Pages are cut by `message_time`. If two messages shared a time, a cursor on one of them would
  // hide the other, so all 30 times have to differ.
  const times = (await getMessages(ann, 'limit=30')).map(({ message_time }) => message_time.getTime())
  expect(new Set(times).size).toBe(30)
})

test('only the author edits and deletes, and the others hear of it without a new count', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  // The newest message before the test writes anything. It must be the chat's last message again
  // once the new one is deleted.
  const [previous] = await getMessages(ben)
  const sent = await ann.sendMessage(chatIds.annAndBen, 'Save me a slize')
  // Opened after the sending, so the stream should hold just the edit and the deletion. As exactly
  // two frames are expected, the refused attempts must not have been broadcast either.
  const stream = await listen(ben)
  await expect(ben.editMessage(sent, 'No cake for me')).rejects.toThrow('403')
  await expect(ben.deleteMessage(sent)).rejects.toThrow('403')

  const edited = await ann.editMessage(sent, 'Save me a slice')
  expect(edited).toMatchObject({ ...sent, body: 'Save me a slice', edited: true })
  expect((await getMessages(ben))[0]).toEqual(edited)

  const deleted = await ann.deleteMessage(sent)
  expect(deleted).toMatchObject({ id: sent.id, client_id: sent.client_id, body: null, deleted: true })
  expect(await stream.takeFrames()).toMatchObject([
    ['message', { 'conversation-message': edited, 'user-notifications-updated': null }],
    ['message', { 'conversation-message': deleted, 'feed-post': { conversation_last_message_id: previous?.id } }],
  ])
  expect((await getMessages(ben))[0]).toEqual(previous)
  // A deleted message still works as a cursor, so a client that had it at the edge of its page can
  // go on paging.
  expect((await getMessages(ben, `before-message-id=${sent.id}`))[0]).toEqual(previous)
  await expect(ann.editMessage(sent, 'Back again')).rejects.toThrow('404')
})

test('Ann has four messages to read; reading moves her place only forwards, and clearing tells her sockets', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const stream = await listen(ann)
  const messages = await getMessages(ann)
  const getPlace = async (user: SignedInUser) =>
    (await user.call(ConversationParticipantSchema, 'GET', `${chatPath}/participants/${user.id}`)).last_seen_message_id
  // The index counts from the newest message, so a smaller index is a later message.
  const see = (index: number) =>
    ann.call(ConversationParticipantSchema, 'POST', `${chatPath}/last-seen-messages`, {
      'message-id': messages[index]?.id,
    })
  // Ann's place is her own message at index 4, which leaves the four by Ben at 0 to 3 unread.
  // Ben's place is the newest message, his own.
  expect([await getPlace(ann), await getPlace(ben)]).toEqual([messages[4]?.id, messages[0]?.id])
  expect(messages.slice(0, 5).map(({ author_id }) => author_id)).toEqual([ben.id, ben.id, ben.id, ben.id, ann.id])

  expect(await see(1)).toMatchObject({ last_seen_message_time: messages[1]?.message_time })
  // Index 9 is older than index 1, so this call must leave her place where it is.
  await see(9)
  expect(await getPlace(ann)).toBe(messages[1]?.id)

  await ann.request('POST', `users/${ann.id}/notifications/${orgIds.ferries}/conversation/${chatIds.annAndBen}`, {})
  expect(await getUnreadCount(ann)).toBe(0)
  // The stream has been open since before the calls to `see`, so the single frame also shows that
  // moving her place sends her nothing.
  expect(await stream.takeFrames()).toMatchObject([
    ['user-notifications-updated', [{ object_id: chatIds.annAndBen, notification_count: 0 }]],
  ])
})

test('a message of one blank is taken, and a translation lasts until the text changes', async () => {
  const ann = await signIn('ann')
  // A blank is a non-empty string and so passes the check for empty messages.
  const sent = await ann.sendMessage(chatIds.annAndBen, ' ')
  const translate = () =>
    ann.call(ConversationMessageSchema, 'POST', `${chatPath}/messages/${sent.id}/translate`, { 'target-lang': 'de-AT' })

  await translate()
  await ann.editMessage(sent, 'Cake')

  // The text must be that of the edited message, not of the blank translated before. The key is
  // 'de' although 'de-AT' was asked for.
  expect((await translate()).body_translations).toEqual({ de: '[de] Cake' })
})
