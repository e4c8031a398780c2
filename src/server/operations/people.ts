// Fetching and searching an org's people.
import { MemberEntrySchema, type PeopleByIdQuerySchema } from '../../model/api/directory'
import { OrgUserSchema } from '../../model/people/orgUser'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { each, eachById } from '../replies'
import { request } from '../transport'
import type { AroundName, InOrg } from './params'

const people = each(OrgUserSchema)

export const peopleOperations = {
  'get-org-users-in-org': async ({ orgId, userIds }: InOrg & { userIds: readonly Uuid[] }) =>
    userIds.length === 0
      ? []
      : request('POST', path`orgs/${orgId}/org-users`, {
          body: { 'user-ids': userIds } satisfies Sendable<typeof PeopleByIdQuerySchema>,
        }).then(eachById(OrgUserSchema, ({ user_id }) => user_id, [orgId, 'orgUsers', userIds])),

  'find-org-users-in-org': ({ orgId, q, limit }: InOrg & { q: string; limit?: number | undefined }) =>
    request('GET', path`orgs/${orgId}/org-users`, { query: { q, limit } }).then(people),

  'find-org-users-in-sort-name-order': ({
    orgId,
    sortName,
    userId,
    dir,
    limit,
  }: AroundName & { userId?: Uuid | undefined }) =>
    request('GET', path`orgs/${orgId}/org-users-in-sort-name-order`, {
      query: { 'sort-name': sortName, 'user-id': userId, dir, limit },
    }).then(people),

  'find-org-users-and-groups': ({ orgId, q, only }: InOrg & { q: string; only?: 'groups' | 'users' | undefined }) =>
    request('GET', path`orgs/${orgId}/users-and-groups`, { query: { q, only } }).then(each(MemberEntrySchema)),
}
