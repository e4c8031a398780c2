// The test controls: POST /stand-in/<name>, with a JSON body. test/support/standIn.ts is their client.
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import * as v from 'valibot'
import { closedRecord, string, uuid } from '../src/model/schema'
import { type Answer, check, jsonAnswer, readBody, readTarget, refuse } from './http'
import { isCutOff, NextAnswerSchema, type Service } from './service'
import { changeOrgUser } from './staff'

export const controlPrefix = '/stand-in/'

interface Controlled {
  service: Service
  reset(): void
}

/**
 * Each control gets the body unchecked and must check what it uses. What it returns becomes the
 * JSON reply.
 */
const controls = {
  reset: ({ reset }) => reset(),
  requests: ({ service }) => service.requests,
  mails: ({ service }) => service.mails,
  'next-answer'({ service }, body) {
    service.nextAnswers.push(check(NextAnswerSchema, body))
  },
  'send-frame'({ service }, body) {
    const { userId, text } = check(closedRecord({ userId: uuid, text: string }), body)
    // The text goes out as it is, so a test can also send a frame that no operation would make.
    service.stream.send(userId, text)
  },
  /** In all orgs, and until the next reset. */
  deny({ service }, body) {
    const { userId, permissions } = check(closedRecord({ userId: uuid, permissions: v.array(string) }), body)
    const rule = { 'obj-attr': null, 'subj-anc-descs': null, 'invert?': false }
    const perms = new Set(permissions.map((deny) => ({ deny, ...rule })))
    // A person has a record in each of their orgs, so the loop does not stop at the first.
    for (const orgUser of service.data.orgUsers) if (orgUser.user_id === userId) changeOrgUser(orgUser, { perms })
  },
  'close-sockets'({ service }, body) {
    const { userId } = check(closedRecord({ userId: uuid }), body)
    service.stream.close(({ account }) => account.id === userId)
  },
  'start-outage'({ service }, body) {
    // Must be set before the cut below, which asks isCutOff about it. An empty object names no
    // user and so means everybody.
    service.outage = check(closedRecord({ userId: v.optional(uuid) }), body)
    service.stream.cut(({ account }) => isCutOff(service, account.id))
  },
  'end-outage'({ service }) {
    service.outage = undefined
  },
} satisfies Record<string, (controlled: Controlled, body: unknown) => unknown>

export type ControlName = keyof typeof controls

export async function answerControl(controlled: Controlled, request: IncomingMessage): Promise<Answer> {
  // Comes first, so that a caller who is refused learns nothing of which controls exist.
  if (!mayControl(request.socket.remoteAddress, request.headers)) refuse(403, 'The controls are for this machine only')
  // The name is looked up in a Map of the object's own entries, so 'constructor' or 'toString'
  // finds nothing.
  const name = readTarget(request).path.slice(controlPrefix.length)
  // Only POST, because a browser names no origin on a plain GET.
  const control = request.method === 'POST' ? new Map(Object.entries(controls)).get(name) : undefined
  if (!control) refuse(404, 'No such control')
  return jsonAnswer(control(controlled, await readBody(request)))
}

/** The host counts too: a foreign site that points its own name at 127.0.0.1 has a matching origin. */
export function mayControl(address: string | undefined, { host = '', origin }: IncomingHttpHeaders): boolean {
  // All three must hold. A missing address or host becomes an empty text and fails its pattern.
  // The patterns cover the whole text, so 'localhost:8080' passes and 'localhost.example.org' does
  // not. A missing origin is allowed, since clients other than browsers send none; one that is
  // sent must match the host to the port.
  return (
    /^(::1|(::ffff:)?127(\.\d+){3})$/.test(address ?? '') &&
    /^(localhost|\[::1\]|127(\.\d+){3})(:\d+)?$/.test(host) &&
    (origin === undefined || origin === `http://${host}`)
  )
}
