// The ids that many operations take, and the paths that they lead to.
import type { Uuid } from '../../model/schema'
import { type Path, path } from '../address'

export interface InOrg {
  orgId: Uuid
}

/** Where an operation concerns the user's own records, `userId` is the signed-in user's. */
export interface OfOrgUser extends InOrg {
  userId: Uuid
}

export interface InConversation extends InOrg {
  conversationId: Uuid
}

export interface OfMessage extends InConversation {
  messageId: Uuid
}

/** A page of people or groups that begins, ends or has its middle at a sort name. */
export interface AroundName extends InOrg {
  sortName: string
  dir: 'asc' | 'desc' | 'both'
  limit?: number | undefined
}

/** For the operations that search or list a whole org. */
export const slowReplyTimeoutMs = 60_000

/** The options of an operation that needs no sign-in, and sends no token even when there is one. */
export const withoutSignIn = { token: null }

export function belowOrgUser({ orgId, userId }: OfOrgUser, rest: Path): Path {
  return `${path`orgs/${orgId}/org-users/${userId}`}/${rest}` as Path
}

export function belowConversation({ orgId, conversationId }: InConversation, rest: Path): Path {
  return `${path`orgs/${orgId}/conversations/${conversationId}`}/${rest}` as Path
}
