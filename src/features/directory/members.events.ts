// A group's members, page by page: the direct ones for the directory, those of all levels for the group's page.
import { onEvent } from '../../core/events'
import { withBranch } from '../../core/values'
import type { MemberEntry } from '../../model/api/directory'
import type { MemberWithEntity } from '../../model/groups/member'
import type { Uuid } from '../../model/schema'
import { findOrgState, type OrgState, updateOrgState } from '../../state/org/orgState'
import { defineList, type ListFetch, withReply } from '../../state/windowList/addresses'
import { type Entry, toEntry } from '../../state/windowList/windowList'
import { storeMembers } from './memberEntries'

type Depth = 1 | 'all'
export type MemberListAddress = readonly ['group-members', orgId: Uuid, groupId: Uuid, depth: Depth]

declare module '../../state/windowList/addresses' {
  interface Lists {
    'group-members': { args: [orgId: Uuid, groupId: Uuid, depth: Depth]; item: MemberEntry }
  }
}

declare module '../../core/events' {
  interface Events {
    'directory/group-members-query': [address: MemberListAddress, fetch: ListFetch]
    'directory/rx-group-members-to-winlist': [
      address: MemberListAddress,
      fetchNumber: number,
      members: MemberWithEntity[],
    ]
  }
}

function getLists(org: OrgState, depth: Depth) {
  return depth === 1 ? org.directoryView.groupMembersList : org.groupMembersListView.byGroup
}

defineList('group-members', {
  home: 'start',
  changesSilently: true,
  read: (state, [, orgId, groupId, depth]) => {
    const org = findOrgState(state, orgId)
    return org && getLists(org, depth).get(groupId)
  },
  write: (state, [, orgId, groupId, depth], list) =>
    updateOrgState(state, orgId, (org) => {
      const lists = getLists(org, depth).set(groupId, list)
      return depth === 1
        ? withBranch(org, 'directoryView', { groupMembersList: lists })
        : withBranch(org, 'groupMembersListView', { byGroup: lists })
    }),
  ask: (address, fetch) => ['directory/group-members-query', address, fetch],
})

onEvent('directory/group-members-query', (_, address, { point, from, fetchNumber }) => {
  const [, orgId, groupId, depth] = address
  const cursor = from && ([String(from[0]), from[1]] as const)
  return {
    api: {
      operation: 'find-group-members',
      params: { orgId, groupId, depth, ...(point === 'start' ? { before: cursor } : { after: cursor }) },
      ok: ['directory/rx-group-members-to-winlist', address, fetchNumber],
      fail: ['winlist/rx-failure', address, fetchNumber],
    },
  }
})

function toMemberEntry(listed: MemberWithEntity): Entry<MemberEntry> {
  const { member_id, member_sort_name } = listed.member
  return toEntry(
    member_id,
    member_sort_name ?? '',
    'org-user' in listed ? ['user', listed['org-user']] : ['group', listed.group],
  )
}

onEvent('directory/rx-group-members-to-winlist', ({ state }, address, fetchNumber, members) => {
  const entries = members.map(toMemberEntry)
  return [
    { state: withReply(state, address, { fetchNumber, entries }) },
    storeMembers(
      address[1],
      entries.map(({ item }) => item),
    ),
  ]
})
