// Asks the service again only for the records that are missing or have grown old.
import { onEffect } from '../core/events'
import { getState } from '../core/store'
import type { Uuid } from '../model/schema'
import { getStaleIds } from '../state/cache'
import { findOrgState } from '../state/org/orgState'
import { callApi } from './api.effects'

type Ids = readonly (Uuid | null | undefined)[]

declare module '../core/events' {
  interface Effects {
    fetchStale: { orgId: Uuid; orgUsers?: Ids; groups?: Ids; conversations?: Ids }
  }
}

onEffect('fetchStale', ({ orgId, ...wanted }) => {
  const org = findOrgState(getState(), orgId)
  if (!org) return
  const getStale = (kind: keyof typeof wanted) => getStaleIds(org[kind], wanted[kind] ?? [], new Date())
  const [userIds, groupIds, conversationIds] = [getStale('orgUsers'), getStale('groups'), getStale('conversations')]

  if (userIds.length > 0) {
    callApi({ operation: 'get-org-users-in-org', params: { orgId, userIds }, ok: ['rx-org-users-in-org', orgId] })
  }
  if (groupIds.length > 0) {
    callApi({ operation: 'get-groups-in-org', params: { orgId, groupIds }, ok: ['rx-groups-in-org', orgId] })
  }
  if (conversationIds.length > 0) {
    callApi({
      operation: 'get-conversations-in-org',
      params: { orgId, conversationIds },
      ok: ['rx-conversations-in-org', orgId],
    })
  }
})
