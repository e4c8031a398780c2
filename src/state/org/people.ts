// An org's people and groups, as far as they have been fetched.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import type { Template } from '../../core/events'
import type { State } from '../../core/store'
import type { ApiFailure } from '../../model/api/failure'
import { partial } from '../../model/derive'
import { GroupSchema, UserGroupSchema } from '../../model/groups/group'
import { GroupDescendantMemberSchema } from '../../model/groups/member'
import { findDisplayName } from '../../model/people/names'
import { type OrgUser, PartialOrgUserSchema } from '../../model/people/orgUser'
import type { OrgUserChange } from '../../model/people/orgUserChange'
import { boolean, dictOf, type Fields, type Infer, setOf, string, type Uuid, uuid } from '../../model/schema'
import { getMentionedEntities, replaceTerminators, toSentText } from '../../model/text/mentions'
import { cachedOf, fetchedOf, findRecord, withCached } from '../cache'
import { onlyInFiles, savedApart } from '../spelling'

/** A whole org user, or one rebuilt from the compact copy that other records carry. */
const KnownOrgUserSchema = partial(PartialOrgUserSchema, ['org_id', 'user_id'])
export type KnownOrgUser = Infer<typeof KnownOrgUserSchema>

/** What follows a save, and how it is sent. */
export interface OrgUserSaveRoute {
  ok?: Template<{ change: OrgUserChange; saved: OrgUser }>
  /** Takes the place of the default notice. */
  fail?: Template<ApiFailure>
  /** The service has a request of its own for what only administrators may change. */
  isByAdmin?: true
}

export type OrgUserSave = OrgUserSaveRoute & { change: OrgUserChange }

export const peopleBranches = {
  orgUsers: dictOf(uuid, cachedOf(KnownOrgUserSchema)),
  orgUsersUsernameIndex: dictOf(string, uuid),
  orgUsersMentionNameIndex: dictOf(string, uuid),
  /** Whom restored drafts mention. Those people keep their names: see `getClaim`. */
  peopleOfDrafts: savedApart(setOf(uuid), new Set()),
  orgUserDisabledInvites: dictOf(uuid, boolean),
  groups: dictOf(uuid, fetchedOf(GroupSchema)),
  /** The signed-in user's memberships, by group. */
  authUserGroups: dictOf(uuid, fetchedOf(UserGroupSchema)),
  groupUsers: onlyInFiles(dictOf(uuid, v.array(UserGroupSchema))),
  groupMembers: onlyInFiles(dictOf(uuid, v.array(GroupDescendantMemberSchema))),
}
type People = Fields<typeof peopleBranches>

export const initialPeopleBranches: People = {
  orgUsers: Dict.empty(),
  orgUsersUsernameIndex: Dict.empty(),
  orgUsersMentionNameIndex: Dict.empty(),
  peopleOfDrafts: new Set(),
  orgUserDisabledInvites: Dict.empty(),
  groups: Dict.empty(),
  authUserGroups: Dict.empty(),
  groupUsers: Dict.empty(),
  groupMembers: Dict.empty(),
}

const noProfile = {
  name: null,
  username: null,
  sort_name: null,
  search_key: new Set<string>(),
  first_seen: null,
  dnd_flag: null,
  dnd_spec: null,
  snooze_until: null,
  profile_pic_url: null,
  tz: null,
}

/** The service no longer has this person, but their messages stay. They show like somebody whose account was redacted. */
export function toGonePerson(org_id: Uuid, user_id: Uuid, known: KnownOrgUser = noProfile): KnownOrgUser {
  return { ...known, org_id, user_id, active: false, redacted: true }
}

/** Former names stay in the indexes, so that a draft which uses one still finds its person. */
export function withOrgUsers(
  people: People,
  users: readonly KnownOrgUser[],
  now: Date,
  lastUpdated = now,
): Partial<People> {
  const orgUsers = withCached<KnownOrgUser>(people.orgUsers, users, (user) => user.user_id as Uuid, now, lastUpdated)
  return { orgUsers, ...withNames({ ...people, orgUsers }, users) }
}

/** Saved files hold no indexes. */
export function withRebuiltNames(people: People): Partial<People> {
  return withNames(
    people,
    [...people.orgUsers.entries()].map(([user_id, { record }]) => ({ ...record, user_id })),
  )
}

/** Takes the people whom a restored draft mentions, of whom some may be known already. */
export function withPeopleOfDrafts(people: People, userIds: readonly Uuid[]): Partial<People> {
  const peopleOfDrafts = new Set([...people.peopleOfDrafts, ...userIds])
  const known = userIds.flatMap((id) => findRecord(people.orgUsers, id) ?? [])
  return { peopleOfDrafts, ...withNames({ ...people, peopleOfDrafts }, known) }
}

/**
 * Drafts mention people by name. So of two people with one name and no username, it belongs to the one whom a restored
 * draft mentions, and else to the first. Whoever has left gives it up.
 */
function getClaim({ orgUsers, peopleOfDrafts }: People, userId: Uuid): number {
  return peopleOfDrafts.has(userId) ? 2 : Number(findRecord(orgUsers, userId)?.active !== false)
}

function withNames(people: People, users: readonly KnownOrgUser[]): Partial<People> {
  const { orgUsers, orgUsersUsernameIndex, orgUsersMentionNameIndex } = people
  const usernames = new Map<string, Uuid>()
  const mentionNames = new Map<string, Uuid>()
  for (const user of users) {
    const { user_id: id, username } = user
    if (!id) continue
    if (username) usernames.set(username, id)
    for (const name of [getMentionName(user), getTypedUsername(user)].filter(Boolean)) {
      const holderId = mentionNames.get(name) ?? orgUsersMentionNameIndex.get(name)
      const holder = findRecord(orgUsers, holderId)
      // Somebody with a username is mentioned by that, and leaves the name to others.
      const isInUse = holderId && holder && !holder.username && getMentionName(holder) === name
      if (!isInUse || getClaim(people, holderId) < getClaim(people, id)) mentionNames.set(name, id)
    }
  }
  return {
    orgUsersUsernameIndex: orgUsersUsernameIndex.with(usernames),
    orgUsersMentionNameIndex: orgUsersMentionNameIndex.with(mentionNames),
  }
}

function getMentionName(user: KnownOrgUser): string {
  return replaceTerminators(findDisplayName(user) ?? '')
}

/** A username that would end a mention early, such as "ann.lee", is typed as "ann_lee", and often with capital letters. */
function getTypedUsername({ username }: KnownOrgUser): string {
  return replaceTerminators(username ?? '').toLowerCase()
}

/** The signed-in user's record in the selected org. */
export function findViewer(state: State): KnownOrgUser | undefined {
  return findRecord(state.orgStates[state.selectedOrgId ?? '']?.orgUsers, state.user.authUser?.id)
}

/** Whom a person means who types "@" and this name. */
export function findUserIdByName(people: People, name: string): Uuid | undefined {
  const find = (typed: string) => people.orgUsersUsernameIndex.get(typed) ?? people.orgUsersMentionNameIndex.get(typed)
  return find(name) ?? find(name.toLowerCase())
}

/** The people whom a draft mentions by name. */
export function findPeopleNamed(people: People, text: string | null | undefined): Uuid[] {
  const sent = toSentText(text ?? '', (name) => findUserIdByName(people, name))
  return [...getMentionedEntities([sent]).users].filter((id) => !text?.includes(id))
}

/** What to type after "@" to mention a user; undefined when none of their names would lead back to them. */
export function findNameToMention(people: People, userId: string): string | undefined {
  const user = people.orgUsers.get(userId)?.record
  const names = user ? [replaceTerminators(user.username ?? ''), getMentionName(user)] : []
  return names.find((name) => findUserIdByName(people, name) === userId)
}
