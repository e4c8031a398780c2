// What both pages of the profile editor read. Closing them, by whatever way, makes the editor forget its passwords.
import { useLayoutEffect } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { initialProfileBranches } from '../../state/org/profile'
import type { Editor } from './fields'

export function useEditor(): Editor {
  const editor = useSubscription('mg-webui.views.profile/edit-profile-view') ?? initialProfileBranches.editProfileView
  const orgId = editor.profile?.org_id
  useLayoutEffect(() => (orgId ? () => dispatch('profile/left-editor-page', orgId) : undefined), [orgId])
  return editor
}
