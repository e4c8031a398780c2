// What a test can do to a running stand-in: work its controls, and act as one of the sample people over its real API.
import { randomUUID } from 'node:crypto'
import type { ControlName } from '../../service/controls'
import type { Mail } from '../../service/data'
import { defaultPassword, type OrgName, orgIds, type Person, signIns, userIds } from '../../service/seed/ids'
import type { NextAnswer, ReceivedRequest } from '../../service/service'
import { toJson } from '../../src/core/json'
import { type ConversationMessage, SentMessageSchema } from '../../src/model/conversations/message'
import { LoginResultSchema } from '../../src/model/people/user'
import type { PermissionKey } from '../../src/model/permissions/rule'
import { type Infer, parse, type Schema, type Uuid } from '../../src/model/schema'

async function readSuccess(pending: Promise<Response>) {
  const response = await pending
  if (!response.ok) throw new Error(`${response.url} answered ${response.status}: ${await response.text()}`)
  return response.json()
}

/** Throws for what the client would refuse. */
export function expectToFit<S extends Schema>(schema: S, value: unknown): Infer<S> {
  const parsed = parse(schema, value)
  if (!parsed.ok) throw new Error(parsed.problems.join('\n'))
  return parsed.value
}

export function controlStandIn(url: string) {
  const post = (name: ControlName, body: object = {}) =>
    readSuccess(fetch(`${url}/stand-in/${name}`, { method: 'POST', body: toJson(body) }))

  return {
    /** Back to the seed. Every sign-in ends. */
    reset: (): Promise<void> => post('reset'),

    /** Arranges the answer to the next call that fits, from anybody or from one `user`. */
    answerNext: ({ user, ...answer }: Omit<NextAnswer, 'userId'> & { user?: Person }): Promise<void> =>
      post('next-answer', { ...answer, userId: user && userIds[user] }),

    /** A text is sent as it stands, anything else as JSON. */
    sendFrame: (user: Person, frame: unknown): Promise<void> =>
      post('send-frame', { userId: userIds[user], text: typeof frame === 'string' ? frame : toJson(frame) }),

    /** Takes rights away from somebody who has them by default. */
    deny: (user: Person, ...permissions: PermissionKey[]): Promise<void> =>
      post('deny', { userId: userIds[user], permissions }),

    closeSockets: (user: Person): Promise<void> => post('close-sockets', { userId: userIds[user] }),

    /** Cuts off everybody, or only what carries a token of this user. The page is still served. */
    startOutage: (user?: Person): Promise<void> => post('start-outage', { userId: user && userIds[user] }),
    endOutage: (): Promise<void> => post('end-outage'),

    /** The calls of the API since the last reset, oldest first, those during an outage included. */
    getRequests: (): Promise<ReceivedRequest[]> => post('requests'),
    /** What the service would have sent by e-mail or SMS, oldest first. */
    getMails: (): Promise<Mail[]> => post('mails'),
  }
}

export type StandInControls = ReturnType<typeof controlStandIn>

export async function signInAs(
  url: string,
  person: keyof typeof signIns,
  { password = defaultPassword, org = 'ferries' }: { password?: string; org?: OrgName } = {},
) {
  const login = fetch(`${url}/api/unified-login`, {
    method: 'POST',
    body: toJson({ email: signIns[person], password }),
  })
  const { 'auth-user': authUser, 'login-status': status } = expectToFit(LoginResultSchema, await readSuccess(login))
  if (!authUser) throw new Error(`${person} could not sign in: ${status}`)

  /** The path stands under /api/. */
  const request = (method: string, path: string, body?: unknown) =>
    fetch(`${url}/api/${path}`, {
      method,
      headers: { Authorization: `Token ${authUser.token}`, 'Content-Type': 'application/json' },
      body: body === undefined ? null : toJson(body),
    })
  const call = async <S extends Schema>(schema: S, ...args: Parameters<typeof request>) =>
    expectToFit(schema, await readSuccess(request(...args)))
  const getPath = ({ org_id, conversation_id, id }: ConversationMessage) =>
    `orgs/${org_id}/conversations/${conversation_id}/${id}`

  return {
    id: authUser.id,
    token: authUser.token,
    request,
    /** Gives the reply of a success, checked by the schema; throws for anything else. */
    call,

    sendMessage: (conversationId: Uuid, body: string) =>
      call(SentMessageSchema, 'POST', `orgs/${orgIds[org]}/conversations/${conversationId}/messages`, {
        client_id: randomUUID(),
        body,
      }),
    editMessage: (message: ConversationMessage, body: string) =>
      call(SentMessageSchema, 'POST', getPath(message), { ...message, body }),
    deleteMessage: (message: ConversationMessage) => call(SentMessageSchema, 'DELETE', getPath(message)),
  }
}

export type SignedInUser = Awaited<ReturnType<typeof signInAs>>
