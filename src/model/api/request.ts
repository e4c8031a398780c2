// Reference only: the path parameters and the caller's id, which the requests of all operations have.
import * as v from 'valibot'
import { merge } from '../derive'
import { closedRecord, type Entries, type RecordSchema, type Schema, uuid } from '../schema'

export type RequestDescription = { method: 'get' | 'post' | 'put' | 'delete'; path: Schema; body?: Schema }

export const OrgPathParamSchema = closedRecord({ 'org-id': uuid })
export const UserPathParamSchema = closedRecord({ 'user-id': uuid })
export const ConversationPathParamSchema = closedRecord({ 'conversation-id': uuid })
export const ConversationParticipantPathParamSchema = closedRecord({ 'participant-id': uuid })
export const OrgUserPathParamsSchema = merge(OrgPathParamSchema, UserPathParamSchema)
export const OrgConversationPathParamsSchema = merge(OrgPathParamSchema, ConversationPathParamSchema)

export const AuthenticatedApiRequestParamsSchema = closedRecord({ 'auth-user-id': v.nullable(uuid) })

// @__NO_SIDE_EFFECTS__
export function authenticatedParams<E extends Entries>(params: RecordSchema<E>) {
  return merge(params, AuthenticatedApiRequestParamsSchema)
}
