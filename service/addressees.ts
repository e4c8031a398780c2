// Whom a group conversation is addressed to, and which people that comes to.
import { randomUUID } from 'node:crypto'
import { isEqual } from '../src/core/values'
import type { ConversationAddresseeAddition } from '../src/model/api/addressees'
import type { ConversationAddressee } from '../src/model/conversations/addressee'
import type { Conversation } from '../src/model/conversations/conversation'
import type { ConversationAddresseeRole } from '../src/model/conversations/kinds'
import { canAddressGroup, checkIntersectionPermissible } from '../src/model/groups/addressing'
import {
  type Clause,
  expandIntersection,
  getIntersectionGroups,
  getOperands,
  isClause,
} from '../src/model/groups/intersection'
import { permissionKeys } from '../src/model/permissions/keys'
import type { Uuid } from '../src/model/schema'
import { type Data, findOrgUser, getActiveOrgUsers, getOrgUser, isActive } from './data'
import { getGroupNode, getUserIdsIn } from './hierarchy'
import { refuse } from './http'
import { type OrgCall, requirePermission } from './routing'

const maxPeopleWithoutPermission = 100

export function toAddressee(
  { org_id, id, type }: Pick<Conversation, 'org_id' | 'id' | 'type'>,
  addition: ConversationAddresseeAddition,
): ConversationAddressee {
  return {
    org_id,
    conversation_id: id,
    conversation_type: type,
    addressee_type: addition.type,
    addressee_id: addition.type === 'intersection' ? randomUUID() : addition.id,
    addressee_role: addition.type === 'user' ? (addition.role ?? 'participant') : null,
    intersection: addition.type === 'intersection' ? addition.data : null,
  }
}

/** An intersection gets a new id each time it is named, so two of them compare by content. */
export function isSameAddressee(a: ConversationAddressee, b: ConversationAddressee): boolean {
  return a.intersection ? isEqual(a.intersection, b.intersection) : a.addressee_id === b.addressee_id
}

/** The active people whom the addressees reach, each with their role. */
export function getRoles(data: Data, orgId: Uuid, addressees: ConversationAddressee[]) {
  const roles = new Map<Uuid, ConversationAddresseeRole>()
  for (const addressee of addressees) {
    for (const id of getReachedIds(data, addressee)) {
      const orgUser = findOrgUser(data, orgId, id)
      if (orgUser && isActive(orgUser)) roles.set(id, addressee.addressee_role ?? roles.get(id) ?? 'participant')
    }
  }
  return roles
}

function getReachedIds(data: Data, addressee: ConversationAddressee): Uuid[] {
  if (addressee.addressee_type === 'user') return [addressee.addressee_id]
  const everybody = getActiveOrgUsers(data, addressee.org_id).map(({ user_id }) => user_id)
  return everybody.filter(toTest(data, addressee))
}

type Test = (userId: Uuid) => boolean

/** Who belongs to a group or an intersection. */
function toTest(data: Data, { org_id, addressee_id, intersection }: ConversationAddressee): Test {
  function ofGroup(groupId: Uuid): Test {
    const userIds = getUserIdsIn(data, getGroupNode(data, org_id, groupId))
    return (userId) => userIds.has(userId)
  }
  function ofClause<Operand>(clause: Clause<Operand>, ofOperand: (operand: Operand) => Test): Test {
    const tests = getOperands(clause).map(ofOperand)
    return (userId) => (clause[0] === 'and' ? tests.every((test) => test(userId)) : tests.some((test) => test(userId)))
  }
  if (intersection) {
    return ofClause(intersection, (operand) => (isClause(operand) ? ofClause(operand, ofGroup) : ofGroup(operand)))
  }
  return ofGroup(addressee_id)
}

/** Refuses a list that the caller may not save. Of the single addressees, only the new ones are checked. */
export function checkAddressees(
  call: OrgCall,
  addressees: ConversationAddressee[],
  former: ConversationAddressee[] = [],
) {
  const added = addressees.filter((addressee) => !former.some((other) => isSameAddressee(addressee, other)))
  for (const addressee of added) checkAddressee(call, addressee)
  if (!addressees.some(({ addressee_role }) => addressee_role === 'admin')) refuse(400, 'A conversation needs an admin')
  if (added.length > 0 && getRoles(call.data, call.org.id, addressees).size > maxPeopleWithoutPermission) {
    requirePermission(call, permissionKeys.createLargeConversations)
  }
}

function checkAddressee({ data, org, orgUser }: OrgCall, addressee: ConversationAddressee): void {
  const { addressee_type, addressee_id, intersection } = addressee
  if (addressee_type === 'user') {
    if (!isActive(getOrgUser(data, org.id, addressee_id))) refuse(400, 'An addressee is not active')
    return
  }
  const groups = expandIntersection(intersection ?? ['and', addressee_id], (id) => getGroupNode(data, org.id, id).group)
  if (getIntersectionGroups(groups).some(({ disabled }) => disabled)) refuse(400, 'An addressee is disabled')
  if (!checkIntersectionPermissible(groups, (group) => canAddressGroup(orgUser, group)).isPermissible) {
    refuse(403, 'Not permitted to address this group')
  }
}
