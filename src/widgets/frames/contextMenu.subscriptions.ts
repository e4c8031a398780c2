// The choices of whichever context menu is open.
import { isKnownEvent } from '../../core/events'
import { defineSubscriptions, read } from '../../core/subscriptions'
import { hasPermission } from '../../model/permissions/check'
import type { ContextMenuItem } from '../../state/contextMenu'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** Without the items that the user has no right to, or that this client cannot carry out. */
    'context-menu/available-data': () => { items: ContextMenuItem[] } | undefined
  }
}

function isAvailable({ action, requiredPermissions = [] }: ContextMenuItem): boolean {
  const user = read('auth-org-user')
  return (!action || isKnownEvent(action)) && requiredPermissions.every((key) => user && hasPermission(user, key))
}

defineSubscriptions({
  'context-menu/available-data': ({ state: { newContextMenu, contextMenu } }) => {
    const items = newContextMenu?.items ?? (contextMenu.key === null ? undefined : contextMenu.items[contextMenu.key])
    return items && { items: items.filter(isAvailable) }
  },
})
