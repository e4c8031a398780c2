// The people, groups and timelines that editors and search results name by id. Their rows draw the cached records, most of
// which are not saved, so a save keeps these people and a refresh fetches whatever is missing.
import { isPresent } from '../../core/values'
import { getIntersectionGroups } from '../../model/groups/intersection'
import type { Uuid } from '../../model/schema'
import type { OrgState } from '../org/orgState'

/** An editor may name thousands of people. Its rows ask for the others as they are drawn. */
const mostPeople = 100

export function getNamedRecords(org: OrgState): { orgUsers: Uuid[]; groups: Uuid[]; timelines: Uuid[] } {
  const addressees = org.conversationEditor?.addressees.filter(isPresent) ?? []
  const { conversation, shiftSwapConversation: swap, nonMemberPostingTimelines } = org.editConversationView
  const { group, orgUserQuery } = org.editGroupView
  const found = [...(orgUserQuery.orgUsers ?? []), ...org.adminConsoleView.manageUser.searchResults]
  const orgUsers = [
    org.editProfileView.profile?.user_id,
    ...addressees.map(({ type, id }) => (type === 'user' ? id : null)),
    ...conversation.user_ids,
    // Only a new group's editor lists its members.
    ...(group.id ? [] : group.user_ids),
    ...found.map(({ user_id }) => user_id),
  ]
  const groups = [
    ...addressees.map(({ type, id, data }) => (type === 'group' ? id : data)),
    ...conversation.group_ids,
    swap.group_id,
    swap.function_id,
    ...nonMemberPostingTimelines.map((target) => (target.type === 'group' ? target.id : null)),
  ]
  return {
    orgUsers: orgUsers.filter(isPresent).slice(0, mostPeople),
    groups: groups.filter(isPresent).flatMap((one) => (typeof one === 'string' ? one : getIntersectionGroups(one))),
    timelines: conversation.timeline_ids ?? [],
  }
}
