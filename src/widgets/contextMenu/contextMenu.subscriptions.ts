// The choices of whichever context menu is open.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { hasPermission } from '../../model/permissions/check'
import type { ContextMenuItem } from '../../state/contextMenu'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** Without the items that the user has no right to. */
    'context-menu/available-data': () => { items: ContextMenuItem[] } | undefined
  }
}

function isAvailable({ requiredPermissions = [] }: ContextMenuItem): boolean {
  const user = read('auth-org-user')
  return requiredPermissions.every((key) => user && hasPermission(user, key))
}

defineSubscriptions({
  'context-menu/available-data': ({ state }) =>
    state.newContextMenu ? { items: state.newContextMenu.items.filter(isAvailable) } : undefined,
})
