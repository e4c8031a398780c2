// Which events an org's settings may have a tab dispatch. Whoever writes them could otherwise act in the name of the
// org's people, even in their other orgs, or take files off their phones.
import { isOpening } from '../../core/events'
import { isObject, isPresent } from '../../core/values'
import type { StoredEvent } from '../../state/spelling'

/** A choice with any other event stays in its menu, and only closes it. */
function toMenuItem(item: unknown): unknown {
  if (!isObject(item)) return null
  const { label, disabled, requiredPermissions, action, actions } = item
  return {
    label,
    disabled,
    requiredPermissions,
    action: findOpening(action) ?? null,
    actions: [actions].flat().map(findOpening).filter(isPresent),
  }
}

/** Undefined for an event that does more than open a page, or a menu of such events. */
export function findOpening(event: unknown): StoredEvent | undefined {
  const [id, ...args] = [event].flat()
  if (id === 'new-context-menu/show') return [id, [args[0]].flat().map(toMenuItem)]
  return isOpening(id) ? [id, ...args] : undefined
}
