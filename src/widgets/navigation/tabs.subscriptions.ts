// Which tabs an org shows: those that the features define, as the org's settings change, filter and order them.
import { defineSubscriptions, read, readNamed } from '../../core/subscriptions'
import { isObject } from '../../core/values'
import { showsBadgeCount, type Tab } from '../../model/people/orgConfig'
import { meetsRequirement } from '../../model/permissions/check'
import { toLabel } from '../../model/text/display'
import type { StoredEvent } from '../../state/spelling'
import { findOpening } from './namedEvents'

export interface TabBarItem {
  id: string
  name: string
  /** Shown in the name's place. */
  nameIcon?: string
  icon: string | undefined
  /** For an icon that the org's style sheet draws. */
  iconClass: string | undefined
  hasWarning: boolean
  isBusy: boolean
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

/** Both tests run inside a subscription. */
type DefaultTab = Tab & {
  /** A warning mark takes the badge's place. */
  hasWarning?: () => boolean
  /** A spinner takes the icon's place, for a tab that opens only when its content has arrived. */
  isBusy?: () => boolean
}

/** For orgs whose settings name no tab that is left. One that is not here shows only where an org's settings name it. */
const defaultOrder = ['apps', 'helpdesk', 'directory', 'conversations', 'newsfeed', 'activity']
const defaultTabs = new Map<string, DefaultTab>()

export function defineTab(id: string, tab: DefaultTab): void {
  defaultTabs.set(id, tab)
}

function isOffered(tab: TabSpec): boolean {
  const [feature, requirements] = [tab['required-org-feature'], [...(tab['required-permissions'] ?? [])]]
  const user = read('auth-org-user')
  if (feature !== undefined && !read('selected-org')?.feature.has(feature)) return false
  return requirements.every((keys) => user && meetsRequirement(user, [keys].flat()))
}

/** Undefined for a tab that is defined nowhere, or is not for this user. */
function findTab(id: string): TabSpec | undefined {
  const tab = { ...defaultTabs.get(id), ...read('selected-org')?.config?.['tab-bar']?.['tab-config']?.[id] }
  return Object.keys(tab).length > 0 && isOffered(tab) ? tab : undefined
}

/** Settings spell the keys of a map as `as-announcement` and `read-only?`, our events as `asAnnouncement` and `readOnly`. */
function toOwnSpelling(value: unknown): unknown {
  // In an event, null stands for an argument that is left out.
  if (Array.isArray(value)) return value.map((item) => toOwnSpelling(item) ?? undefined)
  if (!isObject(value)) return value
  const rename = (key: string) => key.replace(/-([a-z])|\?$/g, (_, letter = '') => letter.toUpperCase())
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [rename(key), toOwnSpelling(item)]))
}

function readSetting(reference: Tab['name-sub']): unknown {
  return reference === undefined ? undefined : readNamed(typeof reference === 'string' ? [reference] : reference)
}

/** A name's subscription gives a text, or an icon together with the text that it stands for. */
function getName(tab: TabSpec): Pick<TabBarItem, 'name' | 'nameIcon'> {
  const value = readSetting(tab['name-sub']) ?? toLabel(tab.name) ?? ''
  return isObject(value) ? { name: String(value.text), nameIcon: String(value.icon) } : { name: String(value) }
}

/** A badge's subscription gives a count, or a count together with how to show it. */
function getBadge(tab: TabSpec): TabBarItem['badge'] {
  const value = readSetting(tab['badge-sub'])
  if (!isObject(value)) return { count: Number(value ?? 0), isDot: !showsBadgeCount(tab) }
  return { count: Number(value['badge-count'] ?? 0), isDot: value['show-badge-count?'] === false }
}

defineSubscriptions({
  'tab-bar-items': () => {
    const named = read('selected-org')?.config?.['tab-bar']?.['tab-order']?.filter(findTab) ?? []
    // Without any tab, nothing would lead back from a page of the side menu.
    return (named.length > 0 ? named : defaultOrder).flatMap((id) => {
      const tab = findTab(id)
      if (!tab) return []
      const { 'material-icon-tag': icon, 'icon-class': iconClass } = tab
      return {
        id,
        icon,
        iconClass,
        hasWarning: defaultTabs.get(id)?.hasWarning?.() === true,
        isBusy: defaultTabs.get(id)?.isBusy?.() === true,
        ...getName(tab),
        // The root decides, so that a tab stays active under the pages that were opened from it.
        isActive: tab.views?.has(read('bottom-view')?.view ?? '') === true,
        event: findOpening(toOwnSpelling(tab.dispatch)) ?? defaultTabs.get(id)?.dispatch ?? ['set-view', id],
        badge: getBadge(tab),
      }
    })
  },
})
