// Keeps an intersection addressable while someone builds it, and names the groups that stand in the way.
import { isPresent } from '../../core/values'
import { hasPermissionOn, type PermissionHolder } from '../permissions/check'
import { permissionKeys } from '../permissions/keys'
import type { ObjectWithAttrs } from '../permissions/rule'
import { tagEntity } from '../permissions/scope'
import type { Uuid } from '../schema'
import {
  type Clause,
  compactIntersection,
  findGroupPattern,
  getIntersectionGroups,
  getOperands,
  type Intersection,
  type IntersectionPattern,
  isClause,
  mapClause,
  withoutGroup,
} from './intersection'

type Addressee = ObjectWithAttrs & { id: Uuid }

const refusals = {
  'addressing-denied': 'user is not permitted to message group',
  'last-addressable-group': 'group is last addressable group in intersection',
}

type Refusal = { ok: false; reason: keyof typeof refusals; message: string }
type Permitted<T> = { ok: true; value: T } | Refusal

function refuse(reason: Refusal['reason']): Refusal {
  return { ok: false, reason, message: refusals[reason] }
}

export function canAddressGroup(person: PermissionHolder, group: Addressee): boolean {
  const object = tagEntity('mg-model.groups.entities/Groups', group)
  return hasPermissionOn(person, object, permissionKeys.conversationAddressing)
}

export function startIntersection<Group extends Addressee>(
  group: Group,
  person: PermissionHolder,
): Permitted<Intersection<Group>> {
  return canAddressGroup(person, group) ? { ok: true, value: ['and', group] } : refuse('addressing-denied')
}

/**
 * A group widens the first operand of its flavour ("London or Paris"), and narrows the whole when there is none. Only
 * groups that the person may address alike are joined, since an "or" needs the permission for each of its groups.
 */
export function addGroup<Group extends Addressee & { flavour: string | null }>(
  intersection: Intersection<Group> | undefined,
  group: Group,
  person: PermissionHolder,
): Intersection<Group> {
  if (!intersection) return ['and', group]
  const isAlike = (other: Group) =>
    other.flavour === group.flavour && canAddressGroup(person, other) === canAddressGroup(person, group)
  const joined = getOperands(intersection).find((operand) => isAlike(isClause(operand) ? operand[1] : operand))
  if (!joined) return [...intersection, group]
  const widened: Clause<Group> = isClause(joined) ? [...joined, group] : ['or', joined, group]
  return mapClause(intersection, (operand) => (operand === joined ? widened : operand))
}

/** Refuses to leave only groups that the person may not address. Removing the only group leaves nothing. */
export function removeGroup<Group extends Addressee>(
  intersection: Intersection<Group>,
  group: Addressee,
  person: PermissionHolder,
): Permitted<Intersection<Group> | undefined> {
  const rest = withoutGroup(intersection, group.id)
  const isAddressable = (candidate: Addressee) => canAddressGroup(person, candidate)
  const isLast = rest !== undefined && isAddressable(group) && !getIntersectionGroups(rest).some(isAddressable)
  return isLast ? refuse('last-addressable-group') : { ok: true, value: rest }
}

/** An "and" reaches only members of each of its operands, so one permitted operand is enough; an "or" needs all. */
function isClausePermitted<Operand>(clause: Clause<Operand>, isPermitted: (operand: Operand) => boolean): boolean {
  const verdicts = getOperands(clause).map((operand) => isPermitted(operand))
  return clause[0] === 'and' ? verdicts.includes(true) : !verdicts.includes(false)
}

/** Lists every group that is not permitted, the last one first, also when the whole is permissible. */
export function checkIntersectionPermissible<Group extends { id: Uuid }>(
  intersection: Intersection<Group>,
  isPermitted: (group: Group) => boolean,
): { isPermissible: boolean; unpermissiblePaths: IntersectionPattern[] } {
  const compact = compactIntersection(intersection)
  const refused = getIntersectionGroups(intersection).filter((group) => !isPermitted(group))
  return {
    isPermissible: isClausePermitted(intersection, (operand) =>
      isClause(operand) ? isClausePermitted(operand, isPermitted) : isPermitted(operand),
    ),
    unpermissiblePaths: refused
      .map(({ id }) => findGroupPattern(compact, id))
      .filter(isPresent)
      .reverse(),
  }
}
