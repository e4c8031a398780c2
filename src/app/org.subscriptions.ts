// What every screen may ask about the orgs, the selected org's records and the unread counts.
import { Dict } from '../core/dict'
import type { State } from '../core/store'
import { defineSubscriptions, read } from '../core/subscriptions'
import { isPresent } from '../core/values'
import type { ConversationAddressee } from '../model/conversations/addressee'
import { isFeatureEnabledForEntity, wideBrowserViewFlag } from '../model/featureFlags'
import type { GroupInput, UserGroup } from '../model/groups/group'
import type { Org } from '../model/people/org'
import type { OrgUser } from '../model/people/orgUser'
import type { Uuid } from '../model/schema'
import type { Fetched } from '../state/cache'
import { conversationCountTypes, type NotificationCounts, sumCounts } from '../state/notificationCounts'
import type { KnownConversation } from '../state/org/conversations'
import { findSelectedOrgState, type OrgState } from '../state/org/orgState'
import type { KnownOrgUser } from '../state/org/people'

declare module '../core/subscriptions' {
  interface Subscriptions {
    orgs: () => State['orgs']
    org: (orgId: Uuid) => Org | undefined
    'selected-org-id': () => Uuid | null
    'selected-org': () => Org | undefined
    'selected-org-state': () => OrgState | undefined
    'org-filestore-url': () => string | undefined
    'app/wide-browser-view?': () => boolean

    /** As it came with the sign-in, whole. */
    'auth-org-user-profile': () => OrgUser | undefined
    'auth-org-user-roles': () => ReadonlySet<string> | undefined
    'auth-org-user': () => KnownOrgUser | undefined
    'org-users': () => Dict<KnownOrgUser> | undefined
    'org-user': (userId: Uuid | null | undefined) => KnownOrgUser | undefined
    'org-users-select': (userIds: readonly Uuid[]) => Dict<KnownOrgUser>
    'org-user-disabled-invite': (userId: Uuid) => unknown

    'org-groups': () => Dict<GroupInput> | undefined
    'org-group': (groupId: Uuid | null | undefined) => GroupInput | undefined
    'org-groups-select': (groupIds: readonly Uuid[]) => Dict<GroupInput>
    'auth-user-groups': () => Dict<UserGroup> | undefined
    'auth-user-group': (groupId: Uuid) => UserGroup | undefined
    'auth-user-member-groups': () => GroupInput[]
    'auth-user-function-groups': () => GroupInput[]

    'org-conversations': () => Dict<KnownConversation> | undefined
    'org-conversation': (conversationId: Uuid) => KnownConversation | undefined
    'org-conversation-addressees': (conversationId: Uuid) => ConversationAddressee[] | undefined

    'auth-users/notifications': () => NotificationCounts
    'app-badge-count': () => number
    'org-total-notifications': () => Record<Uuid, number>
    'total-other-org-notification-counts': () => number
    /** All that waits outside this conversation, in any org. */
    'org-other-conv-notifications': (conversationId: Uuid) => number
  }
}

const getOrg = () => read('selected-org-state')

function findRecord<T>(cache: Dict<Fetched<T>> | undefined, id: Uuid | null | undefined): T | undefined {
  return isPresent(id) ? cache?.get(id)?.record : undefined
}

function selectRecords<T>(cache: Dict<Fetched<T>> | undefined, ids: Iterable<Uuid>): Dict<T> {
  return Dict.empty<T>().with([...ids].map((id) => [id, findRecord(cache, id)]))
}

function getAllRecords<T>(cache: Dict<Fetched<T>> | undefined): Dict<T> | undefined {
  return cache && selectRecords(cache, cache.keys())
}

function getOwnGroups(isWanted: (membership: UserGroup) => boolean): GroupInput[] {
  const memberships = [...(read('auth-user-groups')?.values() ?? [])].filter(isWanted)
  return memberships.map(({ group_id }) => read('org-group', group_id)).filter(isPresent)
}

defineSubscriptions({
  orgs: ({ state }) => state.orgs,
  org: ({ state }, orgId) => state.orgs[orgId],
  'selected-org-id': ({ state }) => state.selectedOrgId,
  'selected-org': ({ state }) => state.orgs[state.selectedOrgId ?? ''],
  'selected-org-state': ({ state }) => findSelectedOrgState(state),
  'org-filestore-url': () => read('selected-org')?.filestore_url,
  'app/wide-browser-view?': () => {
    const [org, user] = [read('selected-org'), read('auth-org-user')]
    return org !== undefined && user !== undefined && isFeatureEnabledForEntity(wideBrowserViewFlag, org, user)
  },

  'auth-org-user-profile': ({ state }) => state.user.orgUsers[state.selectedOrgId ?? ''],
  'auth-org-user-roles': () => read('auth-org-user-profile')?.auth_role,
  'auth-org-user': () => read('org-user', read('auth-user-id')),
  'org-users': () => getAllRecords(getOrg()?.orgUsers),
  'org-user': (_, userId) => findRecord(getOrg()?.orgUsers, userId),
  'org-users-select': (_, userIds) => selectRecords(getOrg()?.orgUsers, userIds),
  'org-user-disabled-invite': (_, userId) => getOrg()?.orgUserDisabledInvites.get(userId),

  'org-groups': () => getAllRecords(getOrg()?.groups),
  'org-group': (_, groupId) => findRecord(getOrg()?.groups, groupId),
  'org-groups-select': (_, groupIds) => selectRecords(getOrg()?.groups, groupIds),
  'auth-user-groups': () => getAllRecords(getOrg()?.authUserGroups),
  'auth-user-group': (_, groupId) => findRecord(getOrg()?.authUserGroups, groupId),
  'auth-user-member-groups': () => getOwnGroups(() => true),
  'auth-user-function-groups': () => getOwnGroups(({ group_flavour }) => group_flavour === 'org_user__function_id'),

  'org-conversations': () => getAllRecords(getOrg()?.conversations),
  'org-conversation': (_, conversationId) => findRecord(getOrg()?.conversations, conversationId),
  'org-conversation-addressees': (_, conversationId) => getOrg()?.conversationAddressees.get(conversationId),

  'auth-users/notifications': ({ state }) => state.userNotifications,
  'app-badge-count': () =>
    sumCounts(read('auth-users/notifications'), { types: [...conversationCountTypes, 'announcement'] }),
  'org-total-notifications': () => {
    const counts = read('auth-users/notifications')
    return Object.fromEntries(Object.keys(counts).map((orgId) => [orgId, sumCounts(counts, { orgId })]))
  },
  'total-other-org-notification-counts': () =>
    sumCounts(read('auth-users/notifications')) - (read('org-total-notifications')[read('selected-org-id') ?? ''] ?? 0),
  'org-other-conv-notifications': (_, objectId) => {
    const counts = read('auth-users/notifications')
    return sumCounts(counts) - sumCounts(counts, { types: [...conversationCountTypes, 'news-post'], objectId })
  },
})
