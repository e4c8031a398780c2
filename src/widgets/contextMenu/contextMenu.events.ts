// Opening and closing the context menu: a named one, or one whose items its opener brings.
import { type Inputs, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withFields } from '../../core/values'
import type { StoredEvent } from '../../state/spelling'
import { getMenuItems, type MenuId, type MenuItems, type Menus } from './menus'

declare module '../../core/events' {
  interface Events {
    /** Opens a menu by its name: `defineMenu` says what it offers. */
    'context-menu/show': { [Id in MenuId]: [menu: Id, target: Menus[Id]] }[MenuId]
    /** Opens a menu of these items. */
    'new-context-menu/show': [items: MenuItems]
    'new-context-menu/clear': []
    'new-context-menu/do-action': [action: StoredEvent | null]
  }
}

/** A menu of one choice, usually "Cancel", is not worth opening. */
function open(state: State, offered: MenuItems): Outcome {
  const items = offered.flatMap((item) => item || [])
  return items.length !== 1 && { state: { ...state, newContextMenu: { items } } }
}

const close = ({ state }: Inputs) => ({ state: withFields(state, { newContextMenu: null }) })

onEvent('context-menu/show', ({ state }, menu, target) => open(state, getMenuItems(menu, target)))
onEvent('new-context-menu/show', ({ state }, items) => open(state, items))

onEvent('new-context-menu/clear', close)
onEvent('new-context-menu/do-action', (inputs, action) => [close(inputs), action && { dispatchNamed: action }])
