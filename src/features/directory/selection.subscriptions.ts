// What the directory shows while recipients are chosen: the selection, the rows' buttons, and the edited intersection.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isEqual } from '../../core/values'
import { describeIntersection } from '../../model/groups/describeIntersection'
import type { Group } from '../../model/groups/group'
import type { Recipient } from '../../model/groups/recipient'
import type { Uuid } from '../../model/schema'
import type { DirectoryView } from '../../state/org/directory'
import { readOrg } from '../../state/org/readOrg'
import type { Action } from '../../widgets/people/actions.subscriptions'
import { findBuilder, getStanding } from './intersection.events'
import { canChoose, findSelectionView, isAmong } from './selection.events'

type Selection = Pick<DirectoryView, 'multiSelect' | 'canIntersectGroups'> & { recipients: Recipient[] }
type Choice = { isMarked: boolean; button: Action }

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'directory/selection': () => Selection | undefined
    /** The mark and the button of a row; undefined while browsing. */
    'directory/choice': (recipient: Recipient) => Choice | undefined
    'directory/intersection-has-changes?': () => boolean
    /** The groups of the edited intersection, with the words that join them. */
    'directory/intersection-description': () => (Group | string)[]
    'directory/intersection-standing': (groupId: Uuid) => ReturnType<typeof getStanding>
  }
}

const unavailable: Action = { label: 'Cannot be chosen', icon: '', event: null }

function getSelectionChoice(recipient: Recipient, view: DirectoryView, isAllowed: boolean): Choice {
  const isMarked = isAmong(view.selection, recipient)
  if (!isMarked && !isAllowed) return { isMarked, button: unavailable }
  if (!view.multiSelect) {
    const isBusy = recipient[0] === 'user' && read('awaited?', recipient[1])
    return {
      isMarked,
      button: { label: 'Choose', icon: isMarked ? 'cancel' : 'chat', event: ['directory/choose', recipient], isBusy },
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
