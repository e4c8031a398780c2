// The user's orgs, and the one that is selected.
import type { State } from '../core/store'
import { defineSubscriptions, read } from '../core/subscriptions'
import { isFeatureEnabledForEntity, wideBrowserViewFlag } from '../model/featureFlags'
import type { Org } from '../model/people/org'
import type { Uuid } from '../model/schema'

declare module '../core/subscriptions' {
  interface Subscriptions {
    orgs: () => State['orgs']
    org: (orgId: Uuid) => Org | undefined
    'selected-org-id': () => Uuid | null
    'selected-org': () => Org | undefined
    'org-filestore-url': () => string | undefined
    'app/wide-browser-view?': () => boolean
  }
}

defineSubscriptions({
  orgs: ({ state }) => state.orgs,
  org: ({ state }, orgId) => state.orgs[orgId],
  'selected-org-id': ({ state }) => state.selectedOrgId,
  'selected-org': ({ state }) => state.orgs[state.selectedOrgId ?? ''],
  'org-filestore-url': () => read('selected-org')?.filestore_url,
  'app/wide-browser-view?': () => {
    const [org, user] = [read('selected-org'), read('auth-org-user')]
    return org !== undefined && user !== undefined && isFeatureEnabledForEntity(wideBrowserViewFlag, org, user)
  },
})
