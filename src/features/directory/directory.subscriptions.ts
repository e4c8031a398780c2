// What the directory's top page shows: its list, its title, and the buttons of its rows.

import { defineSubscriptions, read } from '../../core/subscriptions'
import { isEqual } from '../../core/values'
import { describeIntersection } from '../../model/groups/describeIntersection'
import type { Group } from '../../model/groups/group'
import type { Recipient } from '../../model/groups/recipient'
import type { Uuid } from '../../model/schema'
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
import type { Action } from '../../widgets/people/actions.subscriptions'
import type { GroupListAddress } from './groupLists.events'
import { findBuilder, getStanding } from './intersection.events'
import type { MemberListAddress } from './members.events'
import { canFindUsers, type SearchAddress } from './search.events'
import { canChoose, findSelectionView, isAmong } from './selection.events'

type Selection = Pick<DirectoryView, 'multiSelect' | 'canIntersectGroups'> & { recipients: Recipient[] }
type Choice = { isMarked: boolean; button: Action }

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'directory/interaction-mode': () => InteractionMode
    'directory/filter': () => string | undefined
    'directory/can-select-users?': () => boolean
    'directory/list-address': () => GroupListAddress | MemberListAddress | SearchAddress | undefined
    'directory/title': () => string
    /** The header's way out; undefined on the tab's own page. */
    'directory/way-out': () => 'back' | 'cancel' | undefined
    'directory/selection': () => Selection | undefined
    /** The mark and the button of a row; undefined while browsing. */
    'directory/choice': (recipient: Recipient) => Choice | undefined
    'directory/intersection-has-changes?': () => boolean
    /** The groups of the edited intersection, with the words that join them. */
    'directory/intersection-description': () => (Group | string)[]
    'directory/intersection-standing': (groupId: Uuid) => ReturnType<typeof getStanding>
  }
}

function getSelectionTitle({ canSelectUsers, multiSelect }: DirectoryView): string {
  return `Select ${canSelectUsers ? 'Recipient' : 'Group'}${multiSelect ? 's' : ''}`
}

const unavailable: Action = { label: 'Cannot be chosen', icon: '', event: null }

function getSelectionChoice(recipient: Recipient, view: DirectoryView, isAllowed: boolean): Choice {
  const isMarked = isAmong(view.selection, recipient)
  if (!isMarked && !isAllowed) return { isMarked, button: unavailable }
  if (!view.multiSelect) {
    return {
      isMarked,
      button: { label: 'Choose', icon: isMarked ? 'cancel' : 'chat', event: ['directory/choose', recipient] },
    }
  }
  return isMarked
    ? { isMarked, button: { label: 'Remove', icon: 'cancel', event: ['directory/remove-from-selection', recipient] } }
    : { isMarked, button: { label: 'Add', icon: 'add_circle', event: ['directory/add-to-selection', recipient] } }
}

function getIntersectionChoice([kind, id]: Recipient): Choice {
  if (kind !== 'group') return { isMarked: false, button: unavailable }
  const { isMember: isMarked, canAdd, canRemove } = read('directory/intersection-standing', id)
  const add: Action = { label: 'Add', icon: 'add_circle', event: ['directory/add-group-to-intersection', id] }
  const remove: Action = { label: 'Remove', icon: 'cancel', event: ['directory/remove-group-from-intersection', id] }
  if (isMarked) return { isMarked, button: canRemove ? remove : { ...remove, event: null } }
  return { isMarked, button: canAdd ? add : unavailable }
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

  'directory/selection': ({ state }) => {
    const view = findSelectionView(state)
    if (!view) return undefined
    return {
      recipients: view.selection ?? [],
      multiSelect: view.multiSelect,
      canIntersectGroups: view.canIntersectGroups,
    }
  },

  'directory/choice': (sources, recipient) => {
    const mode = read('directory/interaction-mode')
    if (mode === 'directory/intersecting') return getIntersectionChoice(recipient)
    const view = mode === 'directory/selecting' ? readOrg('directoryView') : undefined
    return view && getSelectionChoice(recipient, view, canChoose(sources.state, recipient))
  },

  'directory/intersection-has-changes?': ({ state }) => {
    const builder = findBuilder(state)
    return !isEqual(builder?.startingValue, builder?.editedValue)
  },
  'directory/intersection-description': ({ state }) =>
    describeIntersection<Group>(findBuilder(state)?.editedValue ?? undefined),
  'directory/intersection-standing': ({ state }, groupId) => getStanding(state, groupId),
})
