// Whether the side menu is open, and what it offers.
import type { State } from '../../core/store'
import { defineSubscriptions } from '../../core/subscriptions'
import { type SideMenuEntry, sideMenuEntries, sideMenuGroups } from './entries'

export type SideMenuItem = Omit<SideMenuEntry, 'isShown' | 'countUnread'> & { count: number }

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'left-burger-menu': () => State['leftBurgerMenu']
    'burger-menu/groups': () => SideMenuItem[][]
  }
}

function toItems({ isShown, countUnread, ...item }: SideMenuEntry): SideMenuItem[] {
  return isShown?.() === false ? [] : [{ ...item, count: countUnread?.() ?? 0 }]
}

defineSubscriptions({
  'left-burger-menu': ({ state }) => state.leftBurgerMenu,
  'burger-menu/groups': () =>
    sideMenuGroups.map((ids) => ids.flatMap((id) => sideMenuEntries.get(id) ?? []).flatMap(toItems)),
})
