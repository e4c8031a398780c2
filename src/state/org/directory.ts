// The directory: browsing people and groups, choosing recipients among them, and editing a group.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import { MemberEntrySchema } from '../../model/api/directory'
import { GroupInputSchema } from '../../model/groups/group'
import { ExpandedGroupIntersectionSchema, IntersectionOrGroupIdSchema } from '../../model/groups/intersection'
import { MemberWithEntitySchema } from '../../model/groups/member'
import { OrgUserSchema } from '../../model/people/orgUser'
import {
  anyMap,
  boolean,
  closedRecord,
  dictOf,
  type Fields,
  findTag,
  instant,
  keywordOf,
  oneOf,
  setOf,
  string,
  uuid,
} from '../../model/schema'
import { question, storedEvent } from '../spelling'
import { defaultWindowList, windowListOf } from '../windowList/windowList'

export const OrgUserQuerySchema = closedRecord({ orgUsers: v.nullable(v.array(OrgUserSchema)) })

const groups = windowListOf({ sortKey: string, item: GroupInputSchema })
const orgUsers = windowListOf({ anchor: string, sortKey: string, item: OrgUserSchema })
const groupsAndUsers = windowListOf({ sortKey: string, item: MemberEntrySchema })

/** A selection is either the whole org and nothing else, or any number of groups, intersections and users. */
const SelectionSchema = oneOf((input) => (findTag(findTag(input)) === 'org' ? 'org' : 'some'), {
  org: v.strictTuple([v.strictTuple([keywordOf(['org']), v.unknown()])]),
  some: v.array(v.strictTuple([keywordOf(['group', 'intersection', 'user']), v.unknown()])),
})

const DirectoryViewSchema = closedRecord({
  filter: v.nullable(string),
  drilldownTarget: v.nullable(uuid),
  rootGroupsList: v.nullable(groups),
  orgUserMembershipsList: v.nullable(groups),
  searchResultsList: v.nullable(groupsAndUsers),
  /** By group id. */
  groupMembersList: dictOf(uuid, groupsAndUsers),
  multiSelect: question(boolean),
  canSelectUsers: question(boolean),
  canSelectGroups: question(boolean),
  canIntersectGroups: question(boolean),
  prohibitedSelections: v.nullable(v.array(v.strictTuple([keywordOf(['group', 'user']), v.unknown()]))),
  selection: v.nullable(SelectionSchema),
  selectionHandler: v.nullable(storedEvent),
  cancellationHandler: v.nullable(storedEvent),
  intersectionBuilder: v.nullable(
    closedRecord({
      selectionValue: IntersectionOrGroupIdSchema,
      startingValue: v.nullable(ExpandedGroupIntersectionSchema),
      editedValue: v.nullable(ExpandedGroupIntersectionSchema),
      overriddenDirectoryOpts: anyMap,
    }),
  ),
})

const EditGroupViewSchema = closedRecord({
  group: closedRecord({
    id: v.optional(uuid),
    org_id: v.optional(uuid),
    name: v.nullable(string),
    visibility: string,
    join_policy: string,
    profile_text: v.nullable(string),
    profile_pic_url: v.nullable(string),
    managed_pic_url: v.nullable(string),
    user_ids: setOf(uuid),
    updated_at: v.nullable(instant),
  }),
  showMembers: boolean,
  filt: v.nullable(string),
  filterFocused: boolean,
  orgUserQuery: OrgUserQuerySchema,
})

export const directoryBranches = {
  directoryView: DirectoryViewSchema,
  orgUsersView: closedRecord({
    filt: v.nullable(string),
    orgUserQuery: OrgUserQuerySchema,
    azWindowList: orgUsers,
    filterWindowList: orgUsers,
  }),
  groupMembersListView: closedRecord({ windowList: windowListOf({ sortKey: string, item: MemberWithEntitySchema }) }),
  showGroupView: closedRecord({ selectedGroupId: v.nullable(uuid), showMembers: boolean }),
  editGroupView: EditGroupViewSchema,
  showOrgUserView: closedRecord({ selectedUserId: v.nullable(uuid), chosenPicUrl: v.nullable(string) }),
}

export const defaultDirectoryBranches: Fields<typeof directoryBranches> = {
  directoryView: {
    filter: null,
    drilldownTarget: null,
    rootGroupsList: defaultWindowList,
    orgUserMembershipsList: defaultWindowList,
    searchResultsList: defaultWindowList,
    groupMembersList: Dict.empty(),
    multiSelect: true,
    canSelectUsers: true,
    canSelectGroups: true,
    canIntersectGroups: true,
    prohibitedSelections: null,
    selection: null,
    selectionHandler: null,
    cancellationHandler: null,
    intersectionBuilder: null,
  },
  orgUsersView: {
    filt: null,
    orgUserQuery: { orgUsers: null },
    azWindowList: defaultWindowList,
    filterWindowList: defaultWindowList,
  },
  groupMembersListView: { windowList: defaultWindowList },
  showGroupView: { selectedGroupId: null, showMembers: true },
  editGroupView: {
    group: {
      name: null,
      visibility: 'private',
      join_policy: 'open',
      profile_text: null,
      profile_pic_url: null,
      managed_pic_url: null,
      user_ids: new Set(),
      updated_at: null,
    },
    showMembers: false,
    filt: null,
    filterFocused: true,
    orgUserQuery: { orgUsers: null },
  },
  showOrgUserView: { selectedUserId: null, chosenPicUrl: null },
}
