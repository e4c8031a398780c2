// Going from page to page in the directory.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { Uuid } from '../../model/schema'
import { getInteractionMode, popDirectoryPages } from '../../state/directoryPages'
import { defaultDirectoryBranches } from '../../state/org/directory'
import { findOrgState, findSelectedOrgState, updateOrgState } from '../../state/org/orgState'
import { pushView, setView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'directory/set-membership-list-view': []
    'directory/push-membership-list-view': []
    'directory/push-search-view': []
    'directory/push-org-drilldown-view': [org: { id: Uuid }]
    'directory/push-group-drilldown-view': [group: { id: Uuid }]
    'directory/pop-view': []
    /** The header's Back or Cancel: the selection's own way out when it has one. */
    'directory/leave-page': []
    'reset-directory-org-users-view': [orgId: Uuid]
    'directory/fetch-shown-people': [orgId: Uuid]
  }
}

/** Forgets the selection and the groups' members. The two lists that the directory opens with stay. */
export function resetDirectory(state: State, orgId: Uuid | null): State {
  return updateOrgState(state, orgId, ({ directoryView: { rootGroupsList, orgUserMembershipsList } }) => ({
    directoryView: { ...defaultDirectoryBranches.directoryView, rootGroupsList, orgUserMembershipsList },
  }))
}

onEvent('reset-directory-org-users-view', ({ state }, orgId) => ({ state: resetDirectory(state, orgId) }))

onEvent('directory/set-membership-list-view', ({ state }) => ({
  state: setView(resetDirectory(state, state.selectedOrgId), { view: 'directory/membership-list-view' }),
}))

onEvent('directory/push-membership-list-view', ({ state }) => ({
  state: pushView(state, { view: 'directory/membership-list-view' }),
}))

onEvent('directory/push-search-view', ({ state }) => ({ state: pushView(state, { view: 'directory/search-view' }) }))

onEvent('directory/push-org-drilldown-view', ({ state }, { id }) => ({
  state: pushView(state, { view: 'directory/org-drilldown-view', directory: { drilldownTarget: id } }),
}))

onEvent('directory/push-group-drilldown-view', ({ state }, { id }) => ({
  state: pushView(state, { view: 'directory/group-drilldown-view', directory: { drilldownTarget: id } }),
}))

onEvent('directory/pop-view', ({ state }) => ({ state: popDirectoryPages(state) }))

onEvent('directory/leave-page', ({ state }) => {
  const isSelecting = getInteractionMode(state) === 'directory/selecting'
  const handler = isSelecting && findSelectedOrgState(state)?.directoryView.cancellationHandler
  return handler ? { dispatchNamed: handler } : { state: popDirectoryPages(state) }
})

// A saved state keeps the open pages and the selection, but few of the people whom those show.
onEvent('directory/fetch-shown-people', ({ state }, orgId) => {
  const chosen = findOrgState(state, orgId)?.directoryView.selection ?? []
  const orgUsers = [
    ...chosen.map(([kind, id]) => (kind === 'user' ? id : null)),
    ...state.viewStack.map(({ view, subjectId }) => (view === 'directory-show-org-user-view' ? subjectId : null)),
  ]
  return { fetchStale: { orgId, orgUsers } }
})
