// Whom a person may write to, and the accounts that only send.
import { canAddressGroup } from '../groups/addressing'
import type { Group as WholeGroup } from '../groups/group'
import { hasPermission, hasPermissionOn, type PermissionHolder } from '../permissions/check'
import { permissionKeys } from '../permissions/keys'
import { tagEntity } from '../permissions/scope'
import type { Uuid } from '../schema'
import type { PartialOrgUser } from './orgUser'

type Colleague = Pick<PartialOrgUser, 'feature' | 'attrs' | 'config' | 'active'> & { user_id?: Uuid | undefined }
type Group = Pick<WholeGroup, 'id' | 'attrs' | 'user_count' | 'disabled'>

/** From this many people on, writing to a group takes a permission of its own. */
const largeGroupSize = 100

/** A copy of a record may lack the field, and then nobody knows. */
export function isDisabled({ active }: Colleague): boolean {
  return active === false || active === null
}

export function isBroadcastOnly({ feature, attrs }: Colleague): boolean {
  const setting = String(attrs?.bco ?? '').toLowerCase()
  return feature?.has('bco') === true || ['yes', 'true', 't', 'y'].includes(setting.replace(/[^a-z]/g, ''))
}

export function findBroadcastOnlyMessage({ config }: Colleague): string | undefined {
  return config?.['broadcast-only-msg']
}

export function getBroadcastOnlyNotice(person: Colleague): string {
  const message = findBroadcastOnlyMessage(person)
  return message?.trim() ? message : 'This account is used for broadcast messaging and is not monitored regularly'
}

/** Notes to oneself need no permission. */
export function isUserAddressable(
  sender: PermissionHolder & { user_id?: Uuid | undefined },
  person: Colleague,
): boolean {
  if (sender.user_id === person.user_id) return true
  const object = tagEntity('mg-model.orgs.entities/OrgUsers', person)
  return !isBroadcastOnly(person) && hasPermissionOn(sender, object, permissionKeys.conversationAddressing)
}

export function isGroupAddressable(sender: PermissionHolder, group: Group): boolean {
  if (group.disabled || !canAddressGroup(sender, group)) return false
  return (group.user_count ?? 0) < largeGroupSize || hasPermission(sender, permissionKeys.createLargeConversations)
}

export function canStartPrivateChat(sender: PermissionHolder, person: Colleague): boolean {
  return person.active === true && isUserAddressable(sender, person)
}

export function canStartGroupChat(sender: PermissionHolder, group: Group): boolean {
  return hasPermission(sender, permissionKeys.createGroupConversation) && isGroupAddressable(sender, group)
}
