// The directory's pages on the view stack, and whether they are there to browse or to choose recipients.
import type { State } from '../core/store'
import { withBranch, withFields } from '../core/values'
import type { DirectoryPage, DirectoryView } from './org/directory'
import { findSelectedOrgState, updateSelectedOrgState } from './org/orgState'
import { findTopView, popView, type ViewEntry, withViewEntry } from './viewStack'

export const directoryViewIds = [
  'directory/membership-list-view',
  'directory/search-view',
  'directory/org-drilldown-view',
  'directory/group-drilldown-view',
] as const

export const intersectionMarker = 'directory/intersection-start-marker'

export type InteractionMode = 'directory/browsing' | 'directory/selecting' | 'directory/intersecting'

export function isDirectoryEntry(entry: ViewEntry | undefined): boolean {
  return directoryViewIds.some((id) => id === entry?.view)
}

/** A blank text is no search. */
export function findFilter(entry: ViewEntry | undefined): string | undefined {
  const filter = entry?.directory?.filter
  return filter?.trim() ? filter : undefined
}

/** Follows from the pages that are open, so a selection ends with its first page, by whatever way that is closed. */
export function getInteractionMode(state: State): InteractionMode {
  const view = findSelectedOrgState(state)?.directoryView
  const pages = state.viewStack.slice(state.viewStack.findLastIndex((entry) => !isDirectoryEntry(entry)) + 1)
  if (!view?.selectionHandler || !pages.some((entry) => entry.directory?.startsSelection)) return 'directory/browsing'
  const isIntersecting = view.intersectionBuilder && pages.some(({ marker }) => marker === intersectionMarker)
  return isIntersecting ? 'directory/intersecting' : 'directory/selecting'
}

export function withDirectoryView(state: State, fields: Partial<DirectoryView>): State {
  return updateSelectedOrgState(state, (org) => withBranch(org, 'directoryView', fields))
}

/** Changes nothing when the page at that depth has been closed. */
export function withDirectoryPage(state: State, depth: number, fields: DirectoryPage): State {
  const entry = state.viewStack[depth]
  if (!entry || !isDirectoryEntry(entry)) return state
  const directory = withFields(entry.directory ?? {}, fields)
  return withViewEntry(state, depth, { directory })
}

/**
 * Goes back. A search that was typed on the uncovered page returns as a page of its own on top of that page, so that
 * one more Back leaves the search and not the page.
 */
export function popDirectoryPages(state: State, count = 1): State {
  const popped = popView(state, count)
  const entry = findTopView(popped)
  if (!entry || entry.view === 'directory/search-view' || findFilter(entry) === undefined) return popped
  const { view, marker, directory: { filter, searchResultsList, ...rest } = {}, ...place } = entry
  const page = { view, marker, directory: rest }
  const search = { ...place, view: 'directory/search-view', directory: { filter, searchResultsList } }
  return { ...popped, viewStack: [...popped.viewStack.slice(0, -1), page, search] }
}

/** For a selection's handler: closes the selection's pages, which uncovers the page that asked for recipients. */
export function closeSelection(state: State): State {
  const depth = state.viewStack.findLastIndex((entry) => entry.directory?.startsSelection)
  return depth === -1 ? state : popView(state, state.viewStack.length - depth)
}

/** The stack without the selection's pages. Whatever was opened on top of them stays. */
export function withoutSelectionPages(stack: readonly ViewEntry[]): ViewEntry[] {
  let isSelecting = false
  return stack.filter((entry) => {
    isSelecting = isDirectoryEntry(entry) && (isSelecting || entry.directory?.startsSelection === true)
    return !isSelecting
  })
}
