// Opening and fetching a profile.
import { onEvent, onOpening } from '../../core/events'
import type { Uuid } from '../../model/schema'
import { setView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'show-auth-org-user-profile': []
    'profile/fetch-person': [orgId: Uuid, userId: Uuid]
  }
}

onOpening('show-auth-org-user-profile', ({ state }) => ({ state: setView(state, { view: 'profile-view' }) }))

onEvent('profile/fetch-person', (_, orgId, userId) => ({ fetchStale: { orgId, orgUsers: [userId] } }))
