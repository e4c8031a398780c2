// The editor of a group, which serves both an existing group and a new one.
import { getEdits, isEmpty } from '../../core/edits'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import type { Uuid } from '../../model/schema'
import { initialDirectoryBranches } from '../../state/org/directory'
import { type OrgState, updateOrgState } from '../../state/org/orgState'

export type EditGroupView = OrgState['editGroupView']

export const initialEditor = initialDirectoryBranches.editGroupView

export function withEditor(state: State, orgId: Uuid | null, fields: Partial<EditGroupView>): State {
  return updateOrgState(state, orgId, (org) => withBranch(org, 'editGroupView', fields))
}

/** For another group, or none. */
export function withNewEditor(state: State, orgId: Uuid | null, fields?: Partial<EditGroupView>): State {
  return updateOrgState(state, orgId, () => ({ editGroupView: { ...initialEditor, ...fields } }))
}

/** Of an existing group only the picture can be changed. */
function isChanged({ group: { profile_pic_url }, opened, unanswered }: EditGroupView): boolean {
  return !isEmpty(getEdits(opened, { profile_pic_url }, unanswered))
}

export function canSaveGroup(editor: EditGroupView): boolean {
  const { group, isSaving } = editor
  return !isSaving && !isPlaceholderPath(group.profile_pic_url) && (group.id === undefined || isChanged(editor))
}
