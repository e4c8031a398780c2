// Opening and fetching a profile, and saving the changes that other screens make to one.
import { onEvent } from '../../core/events'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import type { OrgUser, OrgUserUpdate } from '../../model/people/orgUser'
import type { Uuid } from '../../model/schema'
import { setView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'show-auth-org-user-profile': []
    /** Takes the two ids and the fields to change. A failure gets the default notice. */
    'mg-webui.views.profile/update-profile': [profile: Omit<OrgUserUpdate, 'password' | 'password_confirmation'>]
    'mg-webui.views.profile/rx-update-profile-response': [orgId: Uuid, saved: OrgUser]
    'profile/fetch-person': [orgId: Uuid, userId: Uuid]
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
