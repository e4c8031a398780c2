// The addressees of a conversation that is being edited. Each has a history, so that only the differences are sent.
import { Dict } from '../../core/dict'
import { toKey } from '../../core/json'
import { isPresent } from '../../core/values'
import type { ConversationAddresseeAddition } from '../../model/api/addressees'
import type { ConversationAddressee } from '../../model/conversations/addressee'
import type { ConversationAddresseeRole as Role } from '../../model/conversations/kinds'
import type { Recipient } from '../../model/groups/recipient'
import {
  type EditedConversationAddressee as Addressee,
  type ConversationEditor,
  getAddresseeKey,
} from '../../state/org/conversationEditor'

const getLastStep = ({ history: [, ...steps] }: Addressee) => steps.at(-1)

export const isAdded = ({ history: [[origin]] }: Addressee) => origin === 'added'
export const isRemoved = (addressee: Addressee) => getLastStep(addressee)?.[0] === 'removed'
const isChanged = (addressee: Addressee) => getLastStep(addressee)?.[0] === 'changed'

/** Groups and intersections have no role of their own, and are listed among the participants. */
export const getRole = ({ role }: Pick<Addressee, 'role'>): Role => role ?? 'participant'

export function getAddressees({ addressees }: ConversationEditor): Addressee[] {
  return addressees.filter(isPresent)
}

export function withAddressees<Editor extends ConversationEditor>(editor: Editor, addressees: Addressee[]): Editor {
  const addresseesIndex = Dict.from(addressees.map((addressee, position) => [getAddresseeKey(addressee), position]))
  return { ...editor, addressees, addresseesIndex }
}

export function toLoaded({ addressee_type: type, addressee_id: id, ...row }: ConversationAddressee): Addressee {
  return {
    type,
    id,
    ...(type === 'user' && { role: row.addressee_role ?? 'participant' }),
    ...(row.intersection && { data: row.intersection }),
    history: [['loaded']],
  }
}

function toAdded([type, value]: Recipient, role: Role): Addressee {
  if (type === 'intersection') return { type, data: value, history: [['added']] }
  return { type, id: value, ...(type === 'user' && { role }), history: [['added']] }
}

export function getRecipient({ type, id = '', data }: Addressee): Recipient {
  if (data) return ['intersection', data]
  return type === 'user' ? ['user', id] : ['group', id]
}

/** Takes the last step of the history back. */
function revert(addressee: Addressee): Addressee {
  const [origin, ...steps] = addressee.history
  const last = steps.pop()
  return { ...addressee, ...(last?.[0] === 'changed' && last[1]), history: [origin, ...steps] }
}

/** What is left of an addressee after its removal: nothing, when the service has never heard of it. */
function remove(addressee: Addressee): Addressee[] {
  if (isAdded(addressee)) return []
  return [isRemoved(addressee) ? addressee : { ...addressee, history: [...addressee.history, ['removed']] }]
}

export function restore(addressee: Addressee): Addressee[] {
  return [isRemoved(addressee) ? revert(addressee) : addressee]
}

export function revertOrRemove(addressee: Addressee): Addressee[] {
  return isChanged(addressee) ? [revert(addressee)] : remove(addressee)
}

/** There are only two roles, so a second change of the role takes the first one back. */
function withRole(addressee: Addressee, role: Role): Addressee {
  if (addressee.type !== 'user' || addressee.role === role) return addressee
  if (isChanged(addressee)) return revert(addressee)
  return { ...addressee, role, history: [...addressee.history, ['changed', { role: addressee.role }]] }
}

/** Afterwards exactly the selected ones have the role. Those of the other role who are not selected stay as they are. */
export function withSelection(addressees: Addressee[], role: Role, selection: readonly Recipient[]): Addressee[] {
  const getKey = (addressee: Addressee) => toKey(getRecipient(addressee))
  const [knownKeys, selectedKeys] = [new Set(addressees.map(getKey)), new Set(selection.map(toKey))]
  const known = addressees.flatMap((addressee) => {
    if (selectedKeys.has(getKey(addressee))) return restore(addressee).map((restored) => withRole(restored, role))
    return getRole(addressee) === role ? remove(addressee) : [addressee]
  })
  const fresh = selection.filter((recipient) => !knownKeys.has(toKey(recipient)))
  return [...known, ...fresh.map((recipient) => toAdded(recipient, role))]
}

export function toAddition(addressee: Addressee): ConversationAddresseeAddition {
  const [type, value] = getRecipient(addressee)
  if (type === 'intersection') return { type, data: value }
  return type === 'user' ? { type, id: value, role: getRole(addressee) } : { type, id: value }
}

/** Those who are in the conversation, each by their key. */
export function toAdditions(addressees: Addressee[]): Record<string, ConversationAddresseeAddition> {
  const present = addressees.filter((addressee) => !isRemoved(addressee))
  return Object.fromEntries(present.map((addressee) => [getAddresseeKey(addressee), toAddition(addressee)]))
}
