// An org's groups, their members, and one person's memberships. Pages are in the order of sort names.
import type { FocusGroupsQuerySchema, GroupsByIdQuerySchema, OrgGroupsQuerySchema } from '../../model/api/directory'
import {
  type Group,
  type GroupCreation,
  type GroupFlavour,
  type GroupPic,
  GroupPicReplySchema,
  GroupSchema,
  UserGroupSchema,
} from '../../model/groups/group'
import { MemberWithEntitySchema } from '../../model/groups/member'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { each, eachById, eachReadable, one } from '../replies'
import { request } from '../transport'
import { type AroundName, belowOrgUser, type InOrg, type OfOrgUser } from './params'

type Cursor = readonly [sortName: string, id: Uuid]

interface Page extends InOrg {
  limit?: number | undefined
  before?: Cursor | undefined
  after?: Cursor | undefined
}

type Flavoured = { flavour?: GroupFlavour | undefined }

/** Without ids, all of them. */
type Chosen = { groupIds?: readonly Uuid[] | undefined }

type MembersPage = Page & { groupId: Uuid; depth?: 'all' | 1 | undefined; prefix?: string | undefined }

function toCursorFields({ before, after }: Page) {
  return { 'before-name': before?.[0], 'before-id': before?.[1], 'after-name': after?.[0], 'after-id': after?.[1] }
}

/** What nobody chooses for a new group. A service may insist on the fields all the same. */
const notChosen = {
  role: null,
  abstract_org_level: null,
  disabled: null,
  version: null,
  external_uid: null,
  h_attrs: null,
  h_perms: null,
}

const groups = each(GroupSchema)

export const groupOperations = {
  'get-groups-in-org': ({ orgId, groupIds }: InOrg & Chosen) =>
    request(groupIds ? 'POST' : 'GET', path`orgs/${orgId}/groups`, {
      body: groupIds && ({ 'group-ids': groupIds } satisfies Sendable<typeof GroupsByIdQuerySchema>),
    }).then(eachById(GroupSchema, ({ id }) => id, [orgId, 'groups', groupIds ?? []])),

  'get-root-groups-in-org': ({ orgId }: InOrg) => request('GET', path`orgs/${orgId}/groups/root-groups`).then(groups),

  'get-auth-org-user-groups-in-level-sort-name-order': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`groups-in-level-sort-name-order`)).then(groups),

  'find-user-groups-for-org-user': ({ groupIds, ...user }: OfOrgUser & Chosen) =>
    request(groupIds ? 'POST' : 'GET', belowOrgUser(user, path`user-groups`), { body: groupIds }).then(
      eachReadable(UserGroupSchema),
    ),

  'find-groups-in-org': ({ orgId, q, flavour, limit }: InOrg & Flavoured & { q: string; limit?: number | undefined }) =>
    request('GET', path`orgs/${orgId}/groups`, { query: { q, flavour, limit } }).then(groups),

  'find-groups-in-sort-name-order': ({
    orgId,
    flavour,
    sortName,
    groupId,
    dir,
    limit,
  }: AroundName & Flavoured & { groupId?: Uuid | undefined }) =>
    request('GET', path`orgs/${orgId}/groups-in-sort-name-order`, {
      query: { flavour, 'sort-name': sortName, 'group-id': groupId, dir, limit },
    }).then(groups),

  'find-groups-excl-subtrees': (page: Page & Flavoured & { exclusions?: readonly Uuid[] | undefined }) =>
    request('POST', path`orgs/${page.orgId}/groups-excluding-subtrees`, {
      body: {
        limit: page.limit,
        ...toCursorFields(page),
        flavour: page.flavour,
        exclusions: page.exclusions,
      } satisfies Sendable<typeof OrgGroupsQuerySchema>,
    }).then(groups),

  'find-group-pivots': (page: Page & { focusGroupIds: readonly Uuid[] }) =>
    request('POST', path`orgs/${page.orgId}/groups/pivot-groups`, {
      body: { 'focus-groups': page.focusGroupIds, limit: page.limit, ...toCursorFields(page) } satisfies Sendable<
        typeof FocusGroupsQuerySchema
      >,
    }).then(groups),

  'find-group-members': ({ groupId, depth = 'all', prefix, ...page }: MembersPage) =>
    request('GET', path`orgs/${page.orgId}/groups/${groupId}/members`, {
      query: { depth, limit: page.limit, prefix, ...toCursorFields(page) },
    }).then(each(MemberWithEntitySchema)),

  'upsert-group': ({ orgId, group }: InOrg & { group: Omit<GroupCreation, keyof typeof notChosen> }) =>
    request('POST', path`orgs/${orgId}/groups/upsert`, {
      body: { ...notChosen, ...group } satisfies GroupCreation,
    }).then(one(GroupSchema)),

  'update-group': ({ orgId, group }: InOrg & { group: Group | GroupPic }) =>
    request('POST', path`orgs/${orgId}/groups/update`, { body: group }).then(one(GroupPicReplySchema)),
}
