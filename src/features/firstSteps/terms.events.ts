// Accepting an org's terms, or rejecting them and leaving the org.
import { onEvent } from '../../core/events'
import type { OrgUser } from '../../model/people/orgUser'
import type { Uuid } from '../../model/schema'
import { findOwnProfile, getIdsAndNames } from '../../state/org/profile'

declare module '../../core/events' {
  interface Events {
    'terms/accept': []
    'terms/rx-accepted': [saved: OrgUser]
    'terms/reject': []
    'terms/reject-confirmed': [orgId: Uuid, userId: Uuid]
    'terms/rx-rejected': []
  }
}

const tryLater = { level: 'warning', message: 'Something went wrong. Try again later' } as const

onEvent('terms/accept', ({ state, now }) => {
  const profile = findOwnProfile(state)
  if (!profile) return undefined
  const orgUser = { ...getIdsAndNames(profile), tandcs_accepted: now }
  return {
    api: { operation: 'upsert-org-user', params: { orgUser }, ok: ['terms/rx-accepted'], fail: ['warn', tryLater] },
  }
})

onEvent('terms/rx-accepted', ({ state }, saved) => [
  { dispatch: ['rx-org-users-in-org', saved.org_id, [saved]] },
  saved.org_id === state.selectedOrgId && { dispatch: ['dismiss-modal', 'terms-and-conditions/modal-view'] },
])

onEvent('terms/reject', ({ state }) => {
  const profile = findOwnProfile(state)
  if (!profile) return undefined
  return {
    nativeConfirm: {
      title: 'Reject?',
      description:
        'Are you sure? If you confirm, your profile and details will be removed and you will need to contact support in order to log in again.',
      labels: { cancel: 'Cancel', confirm: 'Reject' },
      ok: ['terms/reject-confirmed', profile.org_id, profile.user_id],
    },
  }
})

onEvent('terms/reject-confirmed', (_, orgId, userId) => ({
  api: { operation: 'redact-org-user', params: { orgId, userId }, ok: ['terms/rx-rejected'], fail: ['warn', tryLater] },
}))

onEvent('terms/rx-rejected', () => ({ dispatch: ['logout'] }))
