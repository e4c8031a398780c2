/*
 * Tries out the test controls over HTTP and the live stream, and the check of who may use them.
 * Most tests sign people in, open a stream, set a control and then compare the replies with the
 * frames that arrive. The order matters: a stream shows only what happens after it was opened, and
 * an arranged answer waits for the next call that fits. Outages and resets are judged by what
 * still works afterwards, such as an old token or a new stream.
 */
import { once } from 'node:events'
import { expect, test } from 'vitest'
import { mayControl } from './controls'
import { chatPath, withStandIn } from './fixture'
import { chatIds } from './seed/ids'

const { getUrl, control, signIn, listen } = withStandIn()

// The refused cases each fail on one point: an address of another machine, an origin with another
// port, the origin 'null', and a host that merely begins with 'localhost' although its origin
// matches.
test.each([
  ['127.0.0.1', '127.0.0.1:8080', undefined, true],
  ['::1', 'localhost:8080', 'http://localhost:8080', true],
  ['::ffff:127.0.0.1', 'localhost', undefined, true],
  ['192.168.1.7', 'localhost:8080', undefined, false],
  ['127.0.0.1', 'localhost:8080', 'http://localhost:3000', false],
  ['127.0.0.1', 'localhost:8080', 'null', false],
  ['127.0.0.1', 'localhost.example.org', 'http://localhost.example.org', false],
])('from %s to the host %s with the origin %s: allowed is %s', (address, host, origin, isAllowed) => {
  expect(mayControl(address, { host, origin })).toBe(isAllowed)
})

test('a reset ends all sign-ins and forgets all changes, but no foreign page can ask for it', async () => {
  const ann = await signIn('ann')
  const stream = await listen(ann)
  const sent = await ann.sendMessage(chatIds.annAndBen, 'Hello')
  const foreign = await fetch(`${getUrl()}/stand-in/reset`, {
    method: 'POST',
    headers: { Origin: 'https://example.org' },
  })
  const byLink = await fetch(`${getUrl()}/stand-in/reset`)
  // The foreign origin is refused with 403, and a plain GET finds no control. The one frame is
  // Ann's own message, which shows that her stream outlived both attempts.
  expect([foreign.status, byLink.status, (await stream.takeFrames()).length]).toEqual([403, 404, 1])
  // Left running on purpose: Ben can sign in below only if the reset ends the outage too.
  await control().startOutage('ben')

  await control().reset()

  await stream.closed
  // 401 means that Ann's token is gone. The 404 for Ben, who has a new one, means that the message
  // is gone as well.
  await expect(ann.deleteMessage(sent)).rejects.toThrow('401')
  await expect((await signIn('ben')).deleteMessage(sent)).rejects.toThrow('404')
})

test.each([
  [false, 0],
  [true, 1],
])('an arranged failure meets the one call that fits; with doWork %s it leaves %i messages', async (doWork, count) => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  await control().answerNext({
    user: 'ann',
    method: 'POST',
    path: 'messages',
    status: 503,
    body: { why: 'fog' },
    doWork,
  })
  // This call and the next two each miss the arrangement on one point: the user, the method, and
  // the path, since 'last-seen-messages' does not end in '/messages'. The 400 comes from the real
  // operation, not from the arranged 503.
  await ben.sendMessage(chatIds.annAndBen, 'Another user')
  expect((await ann.request('GET', `${chatPath}/messages`)).status).toBe(200)
  expect((await ann.request('POST', `${chatPath}/last-seen-messages`)).status).toBe(400)
  // Opened only now, so that Ben's own message is not counted. What arrives comes from Ann's
  // failed call alone.
  const stream = await listen(ben)

  await expect(ann.sendMessage(chatIds.annAndBen, 'Hello')).rejects.toThrow('503: {"why":"fog"}')

  expect(await stream.takeFrames()).toHaveLength(count)
  // The arrangement was used up by the failure, so the same call now succeeds.
  await expect(ann.sendMessage(chatIds.annAndBen, 'Hello again')).resolves.toBeDefined()
})

test.each([
  ['delay', ['frame', 'reply']],
  ['frameDelay', ['reply', 'frame']],
])('with a %s the order is %j', async (setting, expected) => {
  const ann = await signIn('ann')
  const stream = await listen(ann)
  // Without a status or body the message is really sent, and only the timing changes.
  await control().answerNext({ path: 'messages', [setting]: 300 })
  const order: string[] = []
  const start = performance.now()

  // The listener is set up before the message is sent, so an early frame cannot be missed.
  await Promise.all([
    once(stream.socket, 'message').then(() => order.push('frame')),
    ann.sendMessage(chatIds.annAndBen, 'Hello').then(() => order.push('reply')),
  ])

  expect(order).toEqual(expected)
  // Both have arrived by now, so the later one accounts for the 300 ms. The 10 ms of slack allow
  // for clocks that do not agree exactly.
  expect(performance.now() - start).toBeGreaterThan(290)
})

test('a frame is sent to, and the sockets are closed of, the one user who is named', async () => {
  const ann = await signIn('ann')
  // Ben's stream is the witness: it must stay open and get nothing while Ann's is used and closed.
  const [annStream, benStream] = [await listen(ann), await listen(await signIn('ben'))]

  await control().sendFrame('ann', ['user-notifications-updated', []])
  expect(await annStream.takeFrames()).toEqual([['user-notifications-updated', []]])

  await control().closeSockets('ann')
  await annStream.closed
  expect(await benStream.takeFrames()).toEqual([])
  // Closing sockets is no outage: Ann may connect again at once with the same token.
  await expect(listen(ann)).resolves.toBeDefined()
})

test('an outage cuts off one user, or everybody, until it ends', async () => {
  const [ann, ben] = [await signIn('ann'), await signIn('ben')]
  const [annStream, benStream] = [await listen(ann), await listen(ben)]

  await control().startOutage('ann')
  await annStream.closed
  await expect(listen(ann)).rejects.toThrow('socket hang up')
  // The connection ends without any reply, so fetch itself fails instead of giving a status.
  await expect(ann.sendMessage(chatIds.annAndBen, 'Lost')).rejects.toThrow('fetch failed')
  await ben.sendMessage(chatIds.annAndBen, 'Still here')
  // The only frame is Ben's. 'Lost' is missing because a call that is cut off never reaches its
  // operation.
  expect(await benStream.takeFrames()).toMatchObject([['message', { 'conversation-message': { body: 'Still here' } }]])

  await control().startOutage()
  await benStream.closed
  // Cara has no token yet, so this outage also meets calls that belong to no user.
  await expect(signIn('cara')).rejects.toThrow('fetch failed')

  await control().endOutage()
  // Ann does not sign in again: an outage breaks connections but leaves tokens valid.
  await expect(listen(ann)).resolves.toBeDefined()
  await expect(ann.sendMessage(chatIds.annAndBen, 'Back')).resolves.toBeDefined()
})

test('the requests are listed without their secrets', async () => {
  const ann = await signIn('ann')
  await ann.request('GET', 'login?id=ann&password=tolvar')
  await ann.request('POST', 'retrieve-user', { 'device-token': 'push-1', 'device-type': 'ios' })

  // The first entry is the sign-in itself, which has no userId because no token existed yet. The
  // calls to the controls are not listed. Only the secret fields are hidden; 'device-type' stays
  // readable.
  expect(await control().getRequests()).toEqual([
    { method: 'POST', path: 'unified-login', query: {}, body: { email: 'ann@example.org', password: '<hidden>' } },
    { method: 'GET', path: 'login', query: { id: 'ann', password: '<hidden>' }, userId: ann.id },
    {
      method: 'POST',
      path: 'retrieve-user',
      query: {},
      body: { 'device-token': '<hidden>', 'device-type': 'ios' },
      userId: ann.id,
    },
  ])
})
