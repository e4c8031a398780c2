// Within a selection: narrowing a chosen group down to an intersection of groups, or editing a chosen intersection.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { isEqual, isPresent, toSet } from '../../core/values'
import { addGroup, removeGroup, startIntersection } from '../../model/groups/addressing'
import { simplifyIntersection } from '../../model/groups/describeIntersection'
import type { Group } from '../../model/groups/group'
import {
  compactIntersection,
  expandIntersection,
  getIntersectionGroups,
  type Intersection,
  type IntersectionOrGroupId,
} from '../../model/groups/intersection'
import type { Recipient } from '../../model/groups/recipient'
import { isGroupAddressable } from '../../model/people/reach'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import {
  getInteractionMode,
  intersectionMarker,
  popDirectoryPages,
  withDirectoryView,
} from '../../state/directoryPages'
import { findSelectedOrgState } from '../../state/org/orgState'
import { findViewer } from '../../state/org/people'
import { pushView } from '../../state/viewStack'
import { findSelectionView } from './selection.events'

declare module '../../core/events' {
  interface Events {
    'directory/edit-intersection': [chosen: IntersectionOrGroupId]
    'directory/add-group-to-intersection': [groupId: Uuid]
    'directory/remove-group-from-intersection': [groupId: Uuid]
    'directory/save-edit-intersection': []
    'directory/cancel-edit-intersection': []
  }
}

export function findBuilder(state: State) {
  return (
    (getInteractionMode(state) === 'directory/intersecting' && findSelectionView(state)?.intersectionBuilder) ||
    undefined
  )
}

function findGroup(state: State, groupId: Uuid): Group | undefined {
  return findRecord(findSelectedOrgState(state)?.groups, groupId)
}

/** How a group stands to the edited intersection. The last group that the user may address has to stay in it. */
export function getStanding(state: State, groupId: Uuid) {
  const [edited, viewer] = [findBuilder(state)?.editedValue, findViewer(state)]
  const groups = edited ? getIntersectionGroups(edited) : []
  const member = groups.find(({ id }) => id === groupId)
  const mayAddress = (group: Group | undefined) => !!viewer && !!group && isGroupAddressable(viewer, group)
  const group = member ?? findGroup(state, groupId)
  const isAddressable = mayAddress(group)
  const hasSpare = groups.filter(mayAddress).length > 1
  return {
    isMember: !!member,
    isAddressable,
    canAdd: !member && !group?.disabled && (isAddressable || hasSpare),
    canRemove: !!member && (!isAddressable || hasSpare),
  }
}

/** Undefined while one of the groups has not been fetched: saving would silently drop that group. */
function findStartingValue(state: State, chosen: IntersectionOrGroupId): Intersection<Group> | undefined {
  if (typeof chosen === 'string') {
    const [group, viewer] = [findGroup(state, chosen), findViewer(state)]
    const started = group && viewer && startIntersection(group, viewer)
    return started?.ok ? started.value : undefined
  }
  const expanded = expandIntersection(chosen, (id) => findGroup(state, id))
  return getIntersectionGroups(expanded).every(isPresent) ? (expanded as Intersection<Group>) : undefined
}

onEvent('directory/edit-intersection', ({ state }, selectionValue) => {
  const startingValue = findStartingValue(state, selectionValue)
  if (!startingValue || getInteractionMode(state) !== 'directory/selecting') return undefined
  const intersectionBuilder = { selectionValue, startingValue, editedValue: startingValue }
  return {
    state: pushView(withDirectoryView(state, { intersectionBuilder }), {
      view: 'directory/membership-list-view',
      marker: intersectionMarker,
    }),
  }
})

onEvent('directory/add-group-to-intersection', ({ state }, groupId) => {
  const [builder, group, viewer] = [findBuilder(state), findGroup(state, groupId), findViewer(state)]
  if (!builder || !group || !viewer || !getStanding(state, groupId).canAdd) return undefined
  const editedValue = addGroup(builder.editedValue ?? undefined, group, viewer)
  return { state: withDirectoryView(state, { intersectionBuilder: { ...builder, editedValue } }) }
})

onEvent('directory/remove-group-from-intersection', ({ state }, groupId) => {
  const [builder, group, viewer] = [findBuilder(state), findGroup(state, groupId), findViewer(state)]
  if (!builder?.editedValue || !group || !viewer || !getStanding(state, groupId).canRemove) return undefined
  const rest = removeGroup(builder.editedValue, group, viewer)
  return (
    rest.ok && {
      state: withDirectoryView(state, { intersectionBuilder: { ...builder, editedValue: rest.value ?? null } }),
    }
  )
})

function closeBuilder(state: State): State {
  const depth = state.viewStack.findLastIndex(({ marker }) => marker === intersectionMarker)
  return withDirectoryView(popDirectoryPages(state, state.viewStack.length - depth), { intersectionBuilder: null })
}

/** A single group is no intersection, and no group is no recipient. */
function toRecipients(edited: Intersection<Group> | null): Recipient[] {
  const simplified = edited && simplifyIntersection<Group>(edited)
  if (!simplified) return []
  const groups = getIntersectionGroups(simplified)
  return groups.length > 1 ? [['intersection', compactIntersection(simplified)]] : groups.map(({ id }) => ['group', id])
}

onEvent('directory/save-edit-intersection', ({ state }) => {
  const builder = findBuilder(state)
  if (!builder) return undefined
  const replaced = findSelectionView(state)?.selection?.flatMap((recipient) =>
    isEqual(recipient[1], builder.selectionValue) ? toRecipients(builder.editedValue) : [recipient],
  )
  return { state: withDirectoryView(closeBuilder(state), { selection: [...toSet(replaced ?? [])] }) }
})

onEvent('directory/cancel-edit-intersection', ({ state }) => findBuilder(state) && { state: closeBuilder(state) })
