/*
 * Checks the live stream over open sockets of signed-in people: who may open one, who hears
 * typing, how a seen post is counted, and what senseless or huge frames do. Streams are opened
 * with listen and fed with say or raw text. A test then looks at the frames taken from each
 * stream, or asks the feed by an ordinary call.
 */
import { expect, test } from 'vitest'
import { FeedPostsReplySchema } from '../src/model/api/feeds'
import { orgPath, withStandIn } from './fixture'
import { chatIds, fixedId, orgIds } from './seed/ids'

const { signIn, listen } = withStandIn()

const chat = { org_id: orgIds.ferries, conversation_id: chatIds.annAndBen }

test('a token opens the stream of its own user only', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  await expect(listen({ id: ann.id, token: ben.token })).rejects.toThrow('403')
  await expect(listen({ id: ann.id, token: '' })).rejects.toThrow('401')
})

test('typing passes between participants, to the sockets that follow the conversation, in the typist’s name', async () => {
  const [ann, ben, cara] = [await signIn('ann'), await signIn('ben'), await signIn('cara')]
  // Ben has two sockets, so a socket that follows the chat can be told from one that has stopped.
  const streams = await Promise.all([listen(ann), listen(cara), listen(ben), listen(ben)])
  const [annStream, caraStream, , movedOn] = streams
  const takeAll = async () => {
    const heard = []
    for (const stream of streams) heard.push(await stream.takeFrames())
    return heard
  }
  for (const stream of streams) stream.say('subscribe-conversation-activity', [chat])
  // Null empties the list of this one socket, and Ben's other socket goes on following.
  movedOn.say('subscribe-conversation-activity', null)
  await takeAll()

  // Both frames name Cara as the typist. Ann's arrives under Ann's own id, and Cara's is dropped,
  // for she takes no part in the chat.
  annStream.say('conversation-activity', { ...chat, active_user_id: cara.id })
  caraStream.say('conversation-activity', { ...chat, active_user_id: cara.id })

  expect(await takeAll()).toMatchObject([[], [], [['conversation-activity', { ...chat, active_user_id: ann.id }]], []])
})

test('a post that was seen counts one view', async () => {
  const ann = await signIn('ann')
  const stream = await listen(ann)
  const getNewest = async () =>
    (await ann.call(FeedPostsReplySchema, 'GET', `${orgPath}/org-users/${ann.id}/feed/news`)).posts[0]
  expect(await getNewest()).toMatchObject({ 'seen?': false, 'view-count': 4 })

  const post = { 'org-id': orgIds.ferries, 'conversation-id': fixedId('post', 1) }
  stream.say('mark-post-as-seen', post)
  // The second frame changes nothing, because viewers are kept by id: the count goes from 4 to 5,
  // not to 6.
  stream.say('mark-post-as-seen', post)
  await stream.takeFrames()

  expect(await getNewest()).toMatchObject({ 'seen?': true, 'view-count': 5 })
})

test('frames that make no sense are ignored, and one that is too large ends only its socket', async () => {
  const ann = await signIn('ann')
  const [stream, other] = [await listen(ann), await listen(ann)]
  for (const text of ['', '{', 'null', '["constructor",1]', '["conversation-activity",null]', '[{"toString":1},1]']) {
    stream.socket.send(text)
  }
  expect(await stream.takeFrames()).toEqual([])

  stream.socket.send('x'.repeat(2_000_000))
  await stream.closed
  expect(await other.takeFrames()).toEqual([])
})
