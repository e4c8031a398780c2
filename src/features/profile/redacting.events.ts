// Redacting a colleague, which locks their account and their profile.
import { onEvent } from '../../core/events'
import { canRedact } from '../../model/people/rights'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { findViewer } from '../../state/org/people'

declare module '../../core/events' {
  interface Events {
    'mg-webui.views.directory/redact-user': [orgId: Uuid, userId: Uuid]
    'mg-webui.views.directory/rx-redact-user': [orgId: Uuid, userId: Uuid]
  }
}

onEvent('mg-webui.views.directory/redact-user', ({ state }, orgId, userId) => {
  const [viewer, person] = [findViewer(state), findRecord(findOrgState(state, orgId)?.orgUsers, userId)]
  if (!viewer || !person || !canRedact(viewer, person)) return undefined
  return {
    api: {
      operation: 'redact-org-user',
      params: { orgId, userId },
      about: 'redact-org-user',
      ok: ['mg-webui.views.directory/rx-redact-user', orgId, userId],
      recheck: ['records/doubt', orgId, 'orgUsers', [userId]],
      fail: ['warn', { level: 'warning', message: "Couldn't redact user" }],
    },
  }
})

onEvent('mg-webui.views.directory/rx-redact-user', ({ state }, orgId, userId) => ({
  state: updateOrgState(state, orgId, ({ orgUsers }) => {
    const known = orgUsers.get(userId)
    return { orgUsers: orgUsers.set(userId, known && { ...known, record: { ...known.record, redacted: true } }) }
  }),
}))
