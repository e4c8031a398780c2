// The test controls: POST /stand-in/<name>, with a JSON body. test/support/standIn.ts is their client.
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import * as v from 'valibot'
import { closedRecord, string, uuid } from '../src/model/schema'
import { type Answer, check, jsonAnswer, readBody, readTarget, refuse } from './http'
import { isCutOff, NextAnswerSchema, type World } from './world'

export const controlPrefix = '/stand-in/'

interface Controlled {
  world: World
  reset(): void
}

const controls = {
  reset: ({ reset }) => reset(),
  requests: ({ world }) => world.requests,
  mails: ({ world }) => world.mails,
  'next-answer'({ world }, body) {
    world.nextAnswers.push(check(NextAnswerSchema, body))
  },
  'send-frame'({ world }, body) {
    const { userId, text } = check(closedRecord({ userId: uuid, text: string }), body)
    world.stream.send(userId, text)
  },
  'close-sockets'({ world }, body) {
    const { userId } = check(closedRecord({ userId: uuid }), body)
    world.stream.close(({ account }) => account.id === userId)
  },
  'start-outage'({ world }, body) {
    world.outage = check(closedRecord({ userId: v.optional(uuid) }), body)
    world.stream.cut(({ account }) => isCutOff(world, account.id))
  },
  'end-outage'({ world }) {
    world.outage = undefined
  },
} satisfies Record<string, (controlled: Controlled, body: unknown) => unknown>

export type ControlName = keyof typeof controls

export async function answerControl(controlled: Controlled, request: IncomingMessage): Promise<Answer> {
  if (!mayControl(request.socket.remoteAddress, request.headers)) refuse(403, 'The controls are for this machine only')
  const name = readTarget(request).path.slice(controlPrefix.length)
  // Only POST, because a browser names no origin on a plain GET.
  const control = request.method === 'POST' ? new Map(Object.entries(controls)).get(name) : undefined
  if (!control) refuse(404, 'No such control')
  return jsonAnswer(control(controlled, await readBody(request)))
}

/** The host counts too: a foreign site that points its own name at 127.0.0.1 has a matching origin. */
export function mayControl(address: string | undefined, { host = '', origin }: IncomingHttpHeaders): boolean {
  return (
    /^(::1|(::ffff:)?127(\.\d+){3})$/.test(address ?? '') &&
    /^(localhost|\[::1\]|127(\.\d+){3})(:\d+)?$/.test(host) &&
    (origin === undefined || origin === `http://${host}`)
  )
}
