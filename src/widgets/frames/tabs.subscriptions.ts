// Which tabs an org shows: those that the features define, as the org's settings change, filter and order them.
import { defineSubscriptions, read, readNamed } from '../../core/subscriptions'
import { isObject } from '../../core/values'
import { showsBadgeCount, type Tab } from '../../model/people/orgConfig'
import { findVerdict, type PermissionHolder } from '../../model/permissions/check'
import type { StoredEvent } from '../../state/spelling'

export interface TabBarItem {
  id: string
  name: string
  icon: string
  isActive: boolean
  event: StoredEvent
  badge: { count: number; isDot: boolean }
}

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'tab-bar-items': () => TabBarItem[]
  }
}

type TabSpec = { [Key in keyof Tab]?: Tab[Key] | undefined }

const defaultOrder = ['apps', 'helpdesk', 'directory', 'conversations', 'newsfeed', 'activity']
const defaultTabs = new Map<string, Tab>()

export function defineTab(id: string, tab: Tab): void {
  defaultTabs.set(id, tab)
}

/** A requirement holds when none of its keys is denied and one is permitted. */
function isPermitted(tab: TabSpec, person: PermissionHolder | undefined): boolean {
  const requirements = [...(tab['required-permissions'] ?? [])]
  const holds = (requirement: string | readonly string[]) => {
    const verdicts = [requirement].flat().map((key) => person && findVerdict(person, key))
    return verdicts.includes(true) && !verdicts.includes(false)
  }
  return requirements.length === 0 || requirements.some(holds)
}

function readSetting(reference: Tab['name-sub']): unknown {
  return reference === undefined ? undefined : readNamed(typeof reference === 'string' ? [reference] : reference)
}

/** A badge's subscription gives a count, or a count together with how to show it. */
function getBadge(tab: TabSpec): TabBarItem['badge'] {
  const value = readSetting(tab['badge-sub'])
  if (!isObject(value)) return { count: Number(value ?? 0), isDot: !showsBadgeCount(tab) }
  return { count: Number(value['badge-count'] ?? 0), isDot: value['show-badge-count?'] === false }
}

defineSubscriptions({
  'tab-bar-items': () => {
    const org = read('selected-org')
    const settings = org?.config?.['tab-bar']
    return (settings?.['tab-order'] ?? defaultOrder).flatMap((id) => {
      const tab: TabSpec = { ...defaultTabs.get(id), ...settings?.['tab-config']?.[id] }
      const [icon, feature] = [tab['material-icon-tag'], tab['required-org-feature']]
      if (!icon || (feature && !org?.feature.has(feature)) || !isPermitted(tab, read('auth-org-user'))) return []
      return {
        id,
        icon,
        name: String(readSetting(tab['name-sub']) ?? tab.name ?? ''),
        // The root decides, so that a tab stays active under the pages that were opened from it.
        isActive: tab.views?.has(read('bottom-view')?.view ?? '') === true,
        event: tab.dispatch ?? ['set-view', id],
        badge: getBadge(tab),
      }
    })
  },
})
