// How the sample orgs make the app their own. The ferries set a logo, quiet colours and one more tab; the museum
// has coloured bars, tabs of its own and a style sheet.
import type { Org } from '../../src/model/people/org'
import type { TabBar } from '../../src/model/people/orgConfig'
import { permissionKeys } from '../../src/model/permissions/keys'
import type { OrgName } from './ids'
import { brandColours, getPicturePath } from './pictures'

/**
 * Collects the look of each org in `looks`: theme, logo, bar colours and tabs, and for the museum
 * the address of its style sheet. The sheet itself is in `themeFiles`, under a path that begins
 * with that same address.
 */
const museumResources = '/resources/museum/'

const museumSheet = `:root { --brand: ${brandColours.museum}; --on-brand: #ffffff; }
.row-title { font-family: Georgia, serif; }
`

export const themeFiles = new Map([[`${museumResources}themed-styles`, { type: 'text/css', content: museumSheet }]])

/**
 * Only "start" is defined here; the other six are merely put in order.
 */
const ferryTabs: TabBar = {
  'tab-order': ['apps', 'helpdesk', 'directory', 'conversations', 'newsfeed', 'activity', 'start'],
  'tab-config': {
    start: { name: 'Start', 'material-icon-tag': 'add_circle', dispatch: ['conversations/create-adhoc-conversation'] },
  },
}

/**
 * The admin tab asks for the right of an org admin, while the one for workplaces asks for none.
 */
const museumTabs: TabBar = {
  'tab-order': ['conversations', 'directory', 'newsfeed', 'activity', 'admin', 'orgs'],
  'tab-config': {
    admin: {
      name: 'Admin',
      'material-icon-tag': 'build',
      dispatch: ['admin-console/admin-console'],
      views: new Set(['admin-console-view']),
      'required-permissions': new Set([permissionKeys.orgAdmin]),
    },
    orgs: {
      name: 'Workplaces',
      'material-icon-tag': 'business',
      dispatch: ['set-view', 'orgs-view'],
      views: new Set(['orgs-view']),
    },
  },
}

/**
 * The three colours are all strings, so the compiler does not notice if they are swapped.
 */
function brand(org: OrgName, background: string, primary: string, secondary: string) {
  const foreground = { 'primary-color': primary, 'secondary-color': secondary }
  return { brands: { default: { logo: getPicturePath(org), 'header-footer': { background, foreground } } } }
}

/**
 * The two are mirror images: the ferries have their brand colour on white, the museum has white on
 * its brand colour. `theme` is JSON in a string, not an object.
 */
export const looks: Record<OrgName, Pick<Org, 'theme' | 'dynamic_resource_url' | 'config'>> = {
  ferries: {
    theme: null,
    config: { themes: brand('ferries', '#ffffff', brandColours.ferries, '#66635b'), 'tab-bar': ferryTabs },
  },
  museum: {
    theme: JSON.stringify({ 'tolvar-theme-primary': brandColours.museum }),
    dynamic_resource_url: museumResources,
    config: { themes: brand('museum', brandColours.museum, '#ffffff', '#f0d5cd'), 'tab-bar': museumTabs },
  },
}
