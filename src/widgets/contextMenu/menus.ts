// Named menus. The owner of a menu defines its choices as a function of what the menu is about.
import type { AppEvent } from '../../core/events'
import { definitions } from '../../core/registry'
import type { ContextMenuItem } from '../../state/contextMenu'
import { contextMenuLabels } from '../../state/contextMenuLabels'

/** The target of every named menu: `'post-media': PostFacts`. */
export interface Menus {}

export type MenuId = keyof Menus

export interface MenuItem extends ContextMenuItem {
  action: AppEvent | null
  actions?: AppEvent[]
}

/** A choice that does not apply is `false` or missing, and is left out. */
export type MenuItems = readonly (MenuItem | false | null | undefined)[]

/** The last choice of every menu. */
export const cancelItem: MenuItem = { label: contextMenuLabels.cancel, action: ['new-context-menu/clear'] }

const menus: Partial<Record<MenuId, (target: never) => MenuItems>> = {}

export function defineMenu<Id extends MenuId>(id: Id, getItems: (target: Menus[Id]) => MenuItems): void {
  definitions.push(['Menus', id])
  menus[id] = getItems
}

export function getMenuItems<Id extends MenuId>(id: Id, target: Menus[Id]): MenuItems {
  return menus[id]?.(target as never) ?? []
}
