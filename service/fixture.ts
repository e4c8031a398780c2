// For the stand-in's own tests: a fresh one for each test, and a client's end of the live stream.
import { once } from 'node:events'
import * as v from 'valibot'
import { afterEach, beforeEach } from 'vitest'
import { WebSocket } from 'ws'
import { ActivityNotificationsResponseSchema } from '../src/model/api/activity'
import { FeedPostsReplySchema } from '../src/model/api/feeds'
import { UserNotificationSchema } from '../src/model/people/user'
import type { Uuid } from '../src/model/schema'
import { type StreamMessage, StreamMessageSchema } from '../src/model/streamMessage'
import { controlStandIn, expectToFit, type SignedInUser, signInAs } from '../test/support/standIn'
import { listenOnFreePort, type RunningStandIn } from './listen'
import { chatIds, orgIds, type signIns } from './seed/ids'

export const orgPath = `orgs/${orgIds.ferries}`
export const chatPath = `${orgPath}/conversations/${chatIds.annAndBen}`

/**
 * Registers hooks, so call it while the tests are being collected and not inside one. The returned
 * functions read `running` only when they are called, which gives each test its own server. Before
 * the first hook has run there is no url to read.
 */
export function withStandIn() {
  let running: RunningStandIn
  beforeEach(async () => {
    running = await listenOnFreePort()
  })
  // Returns the result of `close`, so that vitest waits if it is a promise.
  afterEach(() => running.close())
  return {
    getUrl: () => running.url,
    control: () => controlStandIn(running.url),
    signIn: (person: keyof typeof signIns) => signInAs(running.url, person),
    /** As `signIn`, with the stream open. */
    async connect(person: keyof typeof signIns) {
      const user = await signInAs(running.url, person)
      return { ...user, ...(await openStream(running.url, user)) }
    },
    listen: (user: { id: Uuid; token: string }) => openStream(running.url, user),
  }
}

/**
 * A given `query` replaces the default entirely, including its `archived=no`.
 */
export async function getFeed(user: SignedInUser, tag: string, query = 'archived=no') {
  return (await user.call(FeedPostsReplySchema, 'GET', `${orgPath}/org-users/${user.id}/feed/${tag}?${query}`)).posts
}

/**
 * Asks for a single page, so no more than 100 entries can be expected from it.
 */
export async function getActivity(user: SignedInUser) {
  const path = `${orgPath}/org-users/${user.id}/activity-notifications?limit=100`
  return (await user.call(ActivityNotificationsResponseSchema, 'GET', path))['notification/values']
}

/** A user's unread counts for one object, by their type. */
export async function getCounts(user: SignedInUser, objectId: Uuid) {
  const counts = await user.call(v.array(UserNotificationSchema), 'GET', `users/${user.id}/notifications`)
  const own = counts.filter(({ object_id }) => object_id === objectId)
  // A type without a count is missing from the object, not 0.
  return Object.fromEntries(own.map((count) => [count.object_type, count.notification_count]))
}

async function openStream(url: string, { id, token }: { id: Uuid; token: string }) {
  // Only the first "http" is replaced, so an https url would become wss.
  const socket = new WebSocket(`${url.replace('http', 'ws')}/api/messages/${id}?api_key=${token}`)
  const heard: unknown[] = []
  // Listens before the socket is open, so that a frame sent right at the opening is kept. `heard`
  // holds the frames until `takeFrames` shifts them out.
  socket.on('message', (text) => heard.push(JSON.parse(text.toString())))
  // Made at once, so a test that awaits it late still learns of an earlier close.
  const closed = new Promise((resolve) => socket.once('close', resolve))
  await once(socket, 'open')
  const say = (...frame: [tag: string, payload: unknown]) => socket.send(JSON.stringify(frame))

  /** The frames since the last call. A ping goes last, so its pong shows that nothing is still on its way. */
  async function takeFrames(): Promise<StreamMessage[]> {
    // This relies on the server answering in order: whatever it sent before the pong is already in
    // `heard` or arrives first. Calls must not overlap, since they would take frames from the same
    // queue.
    say('ping', { message: null })
    const frames: StreamMessage[] = []
    while (frames.at(-1)?.[0] !== 'pong') {
      // Waits only when the queue is empty. The listener above was added earlier and so runs
      // first, which means the frame is in `heard` by the time this resumes.
      if (heard.length === 0) await once(socket, 'message')
      frames.push(expectToFit(StreamMessageSchema, heard.shift()))
    }
    // Leaves out the pong: from A, B and pong, the caller gets A and B. Frames that come after it
    // wait for the next call.
    return frames.slice(0, -1)
  }

  return { socket, closed, say, takeFrames }
}
