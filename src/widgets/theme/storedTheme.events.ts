// On a phone the org's style sheet comes from a stored copy, which is renewed whenever the org's data is.
import { onEvent } from '../../core/events'
import { withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'
import { findSheetUrl } from './sheetUrl'

declare module '../../core/events' {
  interface Events {
    'theme/update-stored-copy': []
    'theme/show-stored-copy': [orgId: Uuid | null, address: string | null]
  }
}

onEvent('theme/update-stored-copy', ({ state: { orgs, selectedOrgId: orgId } }) => ({
  updateStoredTheme: { orgId, sheetUrl: findSheetUrl(orgs[orgId ?? '']), show: ['theme/show-stored-copy', orgId] },
}))

onEvent(
  'theme/show-stored-copy',
  ({ state }, orgId, address) =>
    orgId === state.selectedOrgId && { state: withBranch(state, 'platform', { storedThemeUrl: address ?? undefined }) },
)
