// Opening the own profile, saving changes to a profile that other screens make, and redacting a colleague.
import { onEvent } from '../../core/events'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import type { OrgUser, OrgUserUpdate } from '../../model/people/orgUser'
import { canRedact } from '../../model/people/rights'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { findViewer } from '../../state/org/people'
import { setView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'show-auth-org-user-profile': []
    /** Takes the two ids and the fields to change. A failure gets the default notice. */
    'mg-webui.views.profile/update-profile': [profile: Omit<OrgUserUpdate, 'password' | 'password_confirmation'>]
    'mg-webui.views.profile/rx-update-profile-response': [orgId: Uuid, saved: OrgUser]
    'profile/fetch-person': [orgId: Uuid, userId: Uuid]
    'mg-webui.views.directory/redact-user': [orgId: Uuid, userId: Uuid]
    'mg-webui.views.directory/rx-redact-user': [orgId: Uuid, userId: Uuid]
  }
}

onEvent('show-auth-org-user-profile', ({ state }) => ({ state: setView(state, { view: 'profile-view' }) }))

// While a new picture is going up, the service keeps the one that it has.
onEvent('mg-webui.views.profile/update-profile', (_, profile) => ({
  api: {
    operation: 'upsert-org-user',
    params: {
      orgUser: isPlaceholderPath(profile.profile_pic_url) ? { ...profile, profile_pic_url: undefined } : profile,
    },
    ok: ['mg-webui.views.profile/rx-update-profile-response', profile.org_id],
  },
}))

onEvent('mg-webui.views.profile/rx-update-profile-response', (_, orgId, saved) => ({
  dispatch: ['rx-org-users-in-org', orgId, [saved]],
}))

onEvent('profile/fetch-person', (_, orgId, userId) => ({ fetchStale: { orgId, orgUsers: [userId] } }))

onEvent('mg-webui.views.directory/redact-user', ({ state }, orgId, userId) => {
  const [viewer, person] = [findViewer(state), findRecord(findOrgState(state, orgId)?.orgUsers, userId)]
  if (!viewer || !person || !canRedact(viewer, person)) return undefined
  return {
    api: {
      operation: 'redact-org-user',
      params: { orgId, userId },
      ok: ['mg-webui.views.directory/rx-redact-user', orgId, userId],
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
