// What the directory's top page shows: its list, its title and its way out.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { toLabel } from '../../model/text/display'
import {
  findFilter,
  getInteractionMode,
  type InteractionMode,
  intersectionMarker,
  isDirectoryEntry,
} from '../../state/directoryPages'
import type { DirectoryView } from '../../state/org/directory'
import { readOrg } from '../../state/org/readOrg'
import type { GroupListAddress } from './groupLists.events'
import type { MemberListAddress } from './members.events'
import { canFindUsers, type SearchAddress } from './search.events'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'directory/interaction-mode': () => InteractionMode
    'directory/filter': () => string | undefined
    'directory/can-select-users?': () => boolean
    'directory/list-address': () => GroupListAddress | MemberListAddress | SearchAddress | undefined
    'directory/title': () => string
    /** The header's way out; undefined on the tab's own page. */
    'directory/way-out': () => 'back' | 'cancel' | undefined
  }
}

function getSelectionTitle({ canSelectUsers, multiSelect }: DirectoryView): string {
  return `Select ${canSelectUsers ? 'Recipient' : 'Group'}${multiSelect ? 's' : ''}`
}

defineSubscriptions({
  'directory/interaction-mode': ({ state }) => getInteractionMode(state),
  'directory/filter': () => findFilter(read('top-view')),
  'directory/can-select-users?': ({ state }) => canFindUsers(state),

  'directory/list-address': () => {
    const [orgId, stack] = [read('selected-org-id'), read('view-stack')]
    const { view, directory } = stack.at(-1) ?? {}
    if (orgId === null) return undefined
    if (read('directory/filter') !== undefined) return ['directory-search', orgId, stack.length - 1]
    if (view === 'directory/group-drilldown-view' && directory?.drilldownTarget) {
      return ['group-members', orgId, directory.drilldownTarget, 1]
    }
    return [
      'directory-groups',
      orgId,
      view === 'directory/org-drilldown-view' ? 'rootGroupsList' : 'orgUserMembershipsList',
    ]
  },

  'directory/title': () => {
    const targetId = read('top-view')?.directory?.drilldownTarget
    const target = targetId && (read('org-group', targetId) ?? read('org', targetId))
    const [mode, view] = [read('directory/interaction-mode'), readOrg('directoryView')]
    if (target) return toLabel(target.name) ?? ''
    if (mode === 'directory/intersecting') return 'Addressees Filter'
    return mode === 'directory/selecting' && view ? getSelectionTitle(view) : 'Directory'
  },

  'directory/way-out': () => {
    const [top, below] = [read('top-view'), read('previous-view')]
    if (read('directory/interaction-mode') === 'directory/browsing') return below && 'back'
    const isFirst = !isDirectoryEntry(below) || top?.marker === intersectionMarker || top?.directory?.startsSelection
    return isFirst ? 'cancel' : 'back'
  },
})
