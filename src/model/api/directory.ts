// Searching and listing people and groups.
import * as v from 'valibot'
import { extend, partial } from '../derive'
import { GroupFlavourSchema, GroupSchema } from '../groups/group'
import { OrgUserSchema } from '../people/orgUser'
import {
  type Infer,
  integer,
  keyword,
  keywordOf,
  nonEmptyListOf,
  nonEmptyString,
  record,
  setOf,
  string,
  taggedPair,
  uuid,
} from '../schema'

export const DirectorySearchQuerySchema = record({
  q: nonEmptyString,
  limit: v.optional(integer),
  only: v.optional(keywordOf(['groups', 'users'])),
})

export const MemberEntrySchema = taggedPair(keyword, { group: GroupSchema, user: OrgUserSchema })
export type MemberEntry = Infer<typeof MemberEntrySchema>

const PageQuerySchema = record({
  limit: v.optional(integer),
  'after-name': v.nullish(string),
  'after-id': v.nullish(uuid),
  'before-name': v.nullish(string),
  'before-id': v.nullish(uuid),
})

export const GroupsBelowQuerySchema = v.pipe(
  extend(PageQuerySchema, { prefix: v.optional(string), depth: v.optional(v.picklist(['all', '1'])) }),
  v.check(
    (query) => ['after', 'before', 'prefix'].filter((key) => key in query).length <= 1,
    'can only specify one of: after, before, prefix',
  ),
)

export const OrgGroupsQuerySchema = extend(PageQuerySchema, {
  flavour: v.nullish(GroupFlavourSchema),
  exclusions: v.nullish(v.array(uuid)),
})

export const FocusGroupsQuerySchema = extend(PageQuerySchema, { 'focus-groups': nonEmptyListOf(uuid) })

export const GroupSearchQuerySchema = partial(record({ q: string, flavour: string, limit: integer }))

export const PeopleByIdQuerySchema = record({ 'user-ids': v.array(uuid) })

export const GroupsByIdQuerySchema = record({ 'group-ids': setOf(uuid) })

export const GroupsAroundNameQuerySchema = record({
  'sort-name': string,
  dir: keywordOf(['asc', 'desc', 'both']),
  flavour: v.optional(string),
  limit: v.optional(integer),
  'group-id': v.optional(uuid),
})
