// Accepting an org's terms, or rejecting them and leaving the org.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { Uuid } from '../../model/schema'
import { tryLaterWarning } from '../../state/notices'
import { findSelectedOrgState, type OrgState, updateOrgState } from '../../state/org/orgState'
import { findOwnProfile } from '../../state/org/profile'

declare module '../../core/events' {
  interface Events {
    'mg-webui.views.components.terms-and-conditions/accept-terms-and-conditions': []
    'terms/rx-accepted': [orgId: Uuid]
    'mg-webui.views.components.terms-and-conditions/reject-terms-and-conditions': []
    'terms/reject-confirmed': [orgId: Uuid, userId: Uuid]
    'terms/rx-rejected': [orgId: Uuid]
    'terms/rx-failure': [orgId: Uuid]
  }
}

const isAnswering = (state: State) => findSelectedOrgState(state)?.termsAnswer !== undefined

function withAnswer(state: State, orgId: Uuid, termsAnswer: OrgState['termsAnswer']): State {
  return updateOrgState(state, orgId, () => ({ termsAnswer }))
}

onEvent('mg-webui.views.components.terms-and-conditions/accept-terms-and-conditions', ({ state, now }) => {
  const profile = findOwnProfile(state)
  if (!profile || isAnswering(state)) return undefined
  const { org_id, user_id } = profile
  return {
    state: withAnswer(state, org_id, 'accept'),
    dispatch: [
      'mg-webui.views.profile/update-profile',
      { org_id, user_id, tandcs_accepted: now },
      { ok: ['terms/rx-accepted', org_id], fail: ['terms/rx-failure', org_id] },
    ],
  }
})

onEvent('terms/rx-accepted', ({ state }, orgId) => [
  { state: withAnswer(state, orgId, undefined) },
  orgId === state.selectedOrgId && { dispatch: ['dismiss-modal', 'terms-and-conditions/modal-view'] },
])

onEvent('mg-webui.views.components.terms-and-conditions/reject-terms-and-conditions', ({ state }) => {
  const profile = findOwnProfile(state)
  if (!profile || isAnswering(state)) return undefined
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

onEvent('terms/reject-confirmed', ({ state }, orgId, userId) => ({
  state: withAnswer(state, orgId, 'reject'),
  api: {
    operation: 'redact-org-user',
    params: { orgId, userId },
    ok: ['terms/rx-rejected', orgId],
    fail: ['terms/rx-failure', orgId],
  },
}))

onEvent('terms/rx-rejected', ({ state }, orgId) => ({
  state: withAnswer(state, orgId, undefined),
  dispatch: ['logout', true],
}))

onEvent('terms/rx-failure', ({ state }, orgId) => ({
  state: withAnswer(state, orgId, undefined),
  dispatch: ['warn', tryLaterWarning],
}))
