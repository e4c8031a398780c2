// Other screens borrow the directory to let the user choose recipients.
import { onEvent, type Template } from '../../core/events'
import type { State } from '../../core/store'
import { compare, isEqual } from '../../core/values'
import { getIntersectionName } from '../../model/groups/describeIntersection'
import { expandIntersection, getIntersectionGroups } from '../../model/groups/intersection'
import type { Recipient } from '../../model/groups/recipient'
import { isDisabled, isGroupAddressable, isUserAddressable } from '../../model/people/reach'
import { findRecord } from '../../state/cache'
import { getInteractionMode, withDirectoryView } from '../../state/directoryPages'
import type { DirectoryView } from '../../state/org/directory'
import { findSelectedOrgState, type OrgState } from '../../state/org/orgState'
import { findViewer } from '../../state/org/people'
import type { StoredEvent } from '../../state/spelling'
import { pushView } from '../../state/viewStack'
import { resetDirectory } from './browsing.events'

interface CommonOptions {
  /** Without it, Cancel closes the selection's page. */
  cancellationHandler?: StoredEvent
  selection?: readonly Recipient[]
  prohibitedSelections?: readonly Recipient[]
  canSelectUsers?: boolean
  canSelectGroups?: boolean
  canIntersectGroups?: boolean
  /** Set on the selection's first page. */
  viewMarker?: string
}

interface ChoosingSeveral extends CommonOptions {
  multiSelect?: true
  selectionHandler: Template<Recipient[]>
}

interface ChoosingOne extends CommonOptions {
  multiSelect: false
  selectionHandler: Template<Recipient>
}

declare module '../../core/events' {
  interface Events {
    /** The selection's pages stay open until its handler closes them, with `closeSelection` for one. */
    'directory/start-selection': [options: ChoosingSeveral | ChoosingOne]
    'directory/add-to-selection': [recipient: Recipient]
    'directory/remove-from-selection': [recipient: Recipient]
    /** Hands the one recipient of a single selection to its handler. */
    'directory/choose': [recipient: Recipient]
    /** Hands all that are chosen to the handler. */
    'directory/continue': []
  }
}

/** The selection whose pages are showing. */
export function findSelectionView(state: State): DirectoryView | undefined {
  return getInteractionMode(state) === 'directory/browsing' ? undefined : findSelectedOrgState(state)?.directoryView
}

export function isAmong(recipients: readonly Recipient[] | null | undefined, recipient: Recipient): boolean {
  return recipients?.some((other) => isEqual(other, recipient)) === true
}

export function canChoose(state: State, recipient: Recipient): boolean {
  const [org, view, viewer] = [findSelectedOrgState(state), findSelectionView(state), findViewer(state)]
  if (!org || !view || !viewer || isAmong(view.prohibitedSelections, recipient)) return false
  const [kind, id] = recipient
  const person = kind === 'user' && view.canSelectUsers && findRecord(org.orgUsers, id)
  const group = kind === 'group' && view.canSelectGroups && findRecord(org.groups, id)
  if (person) return !isDisabled(person) && isUserAddressable(viewer, person)
  return !!group && isGroupAddressable(viewer, group)
}

function getSortName(org: OrgState, [kind, value]: Recipient): string {
  // People are fetched as they are drawn. Whoever is still unknown comes last.
  if (kind === 'user') return findRecord(org.orgUsers, value)?.sort_name ?? '\uffff'
  if (kind === 'group') return findRecord(org.groups, value)?.sort_name ?? ''
  return getIntersectionName(expandIntersection(value, (id) => findRecord(org.groups, id))).toLowerCase()
}

/** There is one selection at a time. The pages of an earlier one, further down the stack, go on as plain browsing. */
function endEarlierSelection(state: State): State {
  const viewStack = state.viewStack.map((entry) =>
    entry.directory?.startsSelection ? { ...entry, directory: { ...entry.directory, startsSelection: false } } : entry,
  )
  return resetDirectory({ ...state, viewStack }, state.selectedOrgId)
}

onEvent('directory/start-selection', ({ state }, options) => {
  const { viewMarker: marker, selection = [], prohibitedSelections = [], ...settings } = options
  const [orgId, org] = [state.selectedOrgId, findSelectedOrgState(state)]
  if (orgId === null || !org) return undefined
  const started = withDirectoryView(endEarlierSelection(state), {
    ...settings,
    selection: [...selection].sort((a, b) => compare(getSortName(org, a), getSortName(org, b))),
    prohibitedSelections: [...prohibitedSelections],
  })
  return {
    state: pushView(started, { view: 'directory/membership-list-view', marker, directory: { startsSelection: true } }),
    fetchStale: {
      orgId,
      groups: selection.flatMap(([kind, value]) => {
        if (kind === 'intersection') return getIntersectionGroups(value)
        return kind === 'group' ? [value] : []
      }),
    },
  }
})

onEvent('directory/add-to-selection', ({ state }, recipient) => {
  const selection = findSelectionView(state)?.selection ?? []
  if (isAmong(selection, recipient) || !canChoose(state, recipient)) return undefined
  return { state: withDirectoryView(state, { selection: [...selection, recipient] }) }
})

onEvent('directory/remove-from-selection', ({ state }, recipient) => {
  const selection = findSelectionView(state)?.selection?.filter((other) => !isEqual(other, recipient))
  return selection && { state: withDirectoryView(state, { selection }) }
})

onEvent('directory/choose', ({ state }, recipient) => {
  const { selectionHandler, selection } = findSelectionView(state) ?? {}
  const isAllowed = isAmong(selection, recipient) || canChoose(state, recipient)
  return isAllowed && selectionHandler && { dispatchNamed: [...selectionHandler, recipient] }
})

onEvent('directory/continue', ({ state }) => {
  const { selectionHandler, selection } = findSelectionView(state) ?? {}
  return !!selection?.length && selectionHandler && { dispatchNamed: [...selectionHandler, selection] }
})
