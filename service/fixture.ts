// For the stand-in's own tests: a fresh one for each test, and a client's end of the live stream.
import { once } from 'node:events'
import { afterEach, beforeEach } from 'vitest'
import { WebSocket } from 'ws'
import type { Uuid } from '../src/model/schema'
import { type StreamMessage, StreamMessageSchema } from '../src/model/streamMessage'
import { controlStandIn, expectToFit, signInAs } from '../test/support/standIn'
import { listenOnFreePort, type RunningStandIn } from './listen'
import { chatIds, orgIds, type signIns } from './seed/ids'

export const orgPath = `orgs/${orgIds.ferries}`
export const chatPath = `${orgPath}/conversations/${chatIds.annAndBen}`

export function withStandIn() {
  let running: RunningStandIn
  beforeEach(async () => {
    running = await listenOnFreePort()
  })
  afterEach(() => running.close())
  return {
    getUrl: () => running.url,
    control: () => controlStandIn(running.url),
    signIn: (person: keyof typeof signIns) => signInAs(running.url, person),
    listen: (user: { id: Uuid; token: string }) => openStream(running.url, user),
  }
}

async function openStream(url: string, { id, token }: { id: Uuid; token: string }) {
  const socket = new WebSocket(`${url.replace('http', 'ws')}/api/messages/${id}?api_key=${token}`)
  const heard: unknown[] = []
  socket.on('message', (text) => heard.push(JSON.parse(text.toString())))
  const closed = new Promise((resolve) => socket.once('close', resolve))
  await once(socket, 'open')
  const say = (...frame: [tag: string, payload: unknown]) => socket.send(JSON.stringify(frame))

  /** The frames since the last call. A ping goes last, so its pong shows that nothing is still on its way. */
  async function takeFrames(): Promise<StreamMessage[]> {
    say('ping', { message: null })
    const frames: StreamMessage[] = []
    while (frames.at(-1)?.[0] !== 'pong') {
      if (heard.length === 0) await once(socket, 'message')
      frames.push(expectToFit(StreamMessageSchema, heard.shift()))
    }
    return frames.slice(0, -1)
  }

  return { socket, closed, say, takeFrames }
}
