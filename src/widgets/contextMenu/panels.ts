// Views that stand in a menu in place of a choice. An open menu is state, so it holds only a view's id and props.
import { type ComponentType, createElement, type ReactNode } from 'react'
import type { MenuItem } from './menus'

const panels = new Map<string, (props: unknown) => ReactNode>()

/** Returns the maker of the panel's menu item. The panel closes the menu itself, by 'new-context-menu/clear'. */
export function defineMenuPanel<Props extends object>(id: string, Panel: ComponentType<Props>) {
  panels.set(id, (props) => createElement(Panel, props as Props))
  return (props: Props): MenuItem => ({ label: id, action: null, panel: { id, props } })
}

export function drawPanel({ id, props }: { id: string; props?: unknown }): ReactNode {
  return panels.get(id)?.(props)
}
