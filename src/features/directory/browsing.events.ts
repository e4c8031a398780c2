// Going from page to page in the directory.
import { onEvent, onOpening } from '../../core/events'
import type { State } from '../../core/store'
import type { Uuid } from '../../model/schema'
import { getInteractionMode, popDirectoryPages } from '../../state/directoryPages'
import { initialDirectoryBranches } from '../../state/org/directory'
import { findSelectedOrgState, updateOrgState } from '../../state/org/orgState'
import { pushView, setView, type ViewId } from '../../state/viewStack'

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
    'directory/fetch-shown-records': [orgId: Uuid]
  }
}

/** Forgets the selection and the groups' members. The two lists that the directory opens with stay. */
export function resetDirectory(state: State, orgId: Uuid | null): State {
  return updateOrgState(state, orgId, ({ directoryView: { rootGroupsList, orgUserMembershipsList } }) => ({
    directoryView: { ...initialDirectoryBranches.directoryView, rootGroupsList, orgUserMembershipsList },
  }))
}

onEvent('reset-directory-org-users-view', ({ state }, orgId) => ({ state: resetDirectory(state, orgId) }))

onOpening('directory/set-membership-list-view', ({ state }) => ({
  state: setView(resetDirectory(state, state.selectedOrgId), { view: 'directory/membership-list-view' }),
}))

onOpening('directory/push-membership-list-view', ({ state }) => ({
  state: pushView(state, { view: 'directory/membership-list-view' }),
}))

onOpening('directory/push-search-view', ({ state }) => ({ state: pushView(state, { view: 'directory/search-view' }) }))

onOpening('directory/push-org-drilldown-view', ({ state }, { id: drilldownTarget }) => ({
  state: pushView(state, { view: 'directory/org-drilldown-view', directory: { drilldownTarget } }),
}))

onOpening('directory/push-group-drilldown-view', ({ state }, { id: drilldownTarget }) => ({
  state: pushView(state, { view: 'directory/group-drilldown-view', directory: { drilldownTarget } }),
}))

onEvent('directory/pop-view', ({ state }) => ({ state: popDirectoryPages(state) }))

onEvent('directory/leave-page', ({ state }) => {
  const isSelecting = getInteractionMode(state) === 'directory/selecting'
  const handler = isSelecting && findSelectedOrgState(state)?.directoryView.cancellationHandler
  return handler ? { dispatchNamed: handler } : { dispatch: ['directory/pop-view'] }
})

// A saved state keeps the open pages, but no groups and few of the people whom those pages show.
onEvent('directory/fetch-shown-records', ({ state: { viewStack } }, orgId) => {
  const getSubjects = (...views: ViewId[]) =>
    viewStack
      .filter(({ view }) => views.some((one) => one === view))
      .map(({ subjectId, directory }) => subjectId ?? directory?.drilldownTarget)
  return {
    fetchStale: {
      orgId,
      orgUsers: getSubjects('directory-show-org-user-view'),
      groups: getSubjects('directory-show-group-view', 'directory/group-drilldown-view'),
    },
  }
})
