// An org's people and groups.
import { GroupInputSchema } from '../../model/groups/group'
import { OrgUserSchema } from '../../model/people/orgUser'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { each } from '../replies'
import { request } from '../transport'

export const peopleOperations = {
  'get-org-users-in-org': ({ orgId, userIds }: { orgId: Uuid; userIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${orgId}/org-users`, { body: { 'user-ids': userIds } }).then(each(OrgUserSchema)),

  'get-groups-in-org': ({ orgId, groupIds }: { orgId: Uuid; groupIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${orgId}/groups`, { body: { 'group-ids': groupIds } }).then(each(GroupInputSchema)),
}
