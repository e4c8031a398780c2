// The entries of the side menu. Each is defined by the feature that it leads to.
import type { AppEvent } from '../../core/events'

/** The entries above and below the menu's gap, in their order. */
export const sideMenuGroups = [
  ['update', 'notifications', 'profile', 'uploads', 'devices', 'terms', 'admin'],
  ['settings', 'orgs'],
] as const

type SideMenuEntryId = (typeof sideMenuGroups)[number][number]

export interface SideMenuEntry {
  label: string
  icon: string
  /** Takes the icon's place while notifications are paused. */
  pausedIcon?: string
  event: AppEvent
  /** Both run inside a subscription: `read` what they need. */
  isShown?: () => boolean
  countUnread?: () => number
}

export const sideMenuEntries = new Map<SideMenuEntryId, SideMenuEntry>()

export function defineSideMenuEntry(id: SideMenuEntryId, entry: SideMenuEntry): void {
  sideMenuEntries.set(id, entry)
}
