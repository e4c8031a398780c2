// How an operation is written down: a method and a path within a scope, and a function from the call to its reply.
//
//   inConversation({ 'GET participant-count': ({ thread }) => ({ count: thread.participants.size }) })
//
// The scope checks the caller's right to be there. In a path, `:me` must be the caller's id, a name that ends in `Id`
// matches a uuid, and any other `:name` matches one segment.
import { randomUUID } from 'node:crypto'
import { isUuid } from '../src/core/ids'
import type { Response } from '../src/model/api/envelope'
import { response } from '../src/model/api/response'
import type { Org } from '../src/model/people/org'
import type { OrgUser } from '../src/model/people/orgUser'
import { hasPermission } from '../src/model/permissions/check'
import type { Infer, Schema, Uuid } from '../src/model/schema'
import type { StreamMessage } from '../src/model/streamMessage'
import { type Data, findOrgUser, getSeat, isActive, type Login, type Mail, type Seat } from './data'
import { decodePath, refuse, type SentFile } from './http'

/** What an operation may do to the stream. */
interface Outbox {
  hasListener(userId: Uuid): boolean
  /** To every socket of the user. */
  send(userId: Uuid, frame: StreamMessage): void
  closeSocketsOf(login: Login): void
}

export interface Call extends Outbox {
  data: Data
  login: Login | undefined
  params: Record<string, string>
  /** Both refuse with 400 what does not fit the schema. */
  query<S extends Schema>(schema: S): Infer<S>
  body<S extends Schema>(schema: S): Infer<S>
  /** The field `file` of a form. */
  file: SentFile | undefined
  /** Where the caller reached this server. */
  origin: string
  sendMail(mail: Mail): void
}
export type SignedInCall = Call & { login: Login; me: Uuid }
export type OrgCall = SignedInCall & { org: Org; orgUser: OrgUser }
export type ConversationCall = OrgCall & Seat

export interface Route {
  /** As in the file of the operation: its method and its path within the scope. */
  name: string
  method: string
  pattern: string[]
  handle(call: Call): unknown
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

function defineScope<Scoped>(prefix: string, enter: (call: Call) => Scoped) {
  return (handlers: { [Key in Method | `${Method} ${string}`]?: (call: Scoped) => unknown }): Route[] =>
    Object.entries(handlers).map(([key, handler]) => {
      const [method = '', path = ''] = key.split(' ')
      const pattern = [prefix, path].filter((part) => part !== '').flatMap((part) => part.split('/'))
      return { name: key, method, pattern, handle: (call) => handler?.(enter(call)) }
    })
}

function enterAccount(call: Call): SignedInCall {
  const login = call.login ?? refuse(401, 'Not signed in')
  const me = login.account.id
  if ((call.params.me ?? me) !== me) refuse(403, 'The path names another user')
  return { ...call, login, me }
}

function enterOrg(outer: Call): OrgCall {
  const call = enterAccount(outer)
  const org = call.data.orgs.find(({ id }) => id === call.params.orgId) ?? refuse(404, 'No such org')
  const orgUser = findOrgUser(call.data, org.id, call.me) ?? refuse(403, 'Not a member of this org')
  if (!isActive(orgUser)) refuse(403, 'No longer a member of this org')
  return { ...call, org, orgUser }
}

/** For a conversation that a call names in its body, or under another name in its path. */
export function enterConversation(call: OrgCall, conversationId: Uuid | undefined): ConversationCall {
  const thread = call.data.threads.get(conversationId ?? '')
  if (thread?.conversation.org_id !== call.org.id) refuse(404, 'No such conversation')
  return { ...call, ...getSeat(thread, call.me) }
}

/** Refuses a caller who has none of these permissions. */
export function requirePermission({ orgUser }: OrgCall, ...keys: string[]): void {
  if (!keys.some((key) => hasPermission(orgUser, key))) refuse(403, `The permission ${keys.join(' or ')} is missing`)
}

export const forAnyone = defineScope('', (call) => call)
export const signedIn = defineScope('', enterAccount)
export const inOrg = defineScope('orgs/:orgId', enterOrg)
export const inConversation = defineScope('orgs/:orgId/conversations/:conversationId', (call) =>
  enterConversation(enterOrg(call), call.params.conversationId),
)

/** The first route that fits. */
export function findRoute(routes: Route[], method: string, path: string) {
  const segments = path.split('/').map(decodePath)
  const route = routes.find(
    ({ pattern, ...candidate }) =>
      candidate.method === method &&
      pattern.length === segments.length &&
      pattern.every((part, i) => fits(part, segments[i])),
  )
  if (!route) return undefined
  const params = route.pattern.flatMap((part, i) => (part.startsWith(':') ? [[part.slice(1), segments[i]]] : []))
  return { route, params: Object.fromEntries(params) }
}

function fits(part: string, segment: string | undefined): boolean {
  if (!part.startsWith(':')) return part === segment
  return part === ':me' || part.endsWith('Id') ? isUuid(segment) : segment !== ''
}

/** The envelope in which the newer operations answer. */
export function inEnvelope({ params }: Call, value: Response['value']): Response {
  const path = { 'org-id': params.orgId, 'conversation-id': params.conversationId }
  return response({ 'request-id': randomUUID(), parameters: { path } }, 'ok', value)
}
