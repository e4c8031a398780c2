// Entering an org, and fetching what its screens show.
import { onEvent } from '../core/events'
import { getHomeGroupIds } from '../model/people/orgUser'
import type { Uuid } from '../model/schema'
import { findOwnProfile } from '../state/org/profile'
import { getNamedRecords } from '../state/saving/namedRecords'
import { fetchList, withOutdatedLists } from '../state/windowList/addresses'

declare module '../core/events' {
  interface Events {
    'select-org': [orgId: Uuid]
    'refresh-org-user-data': [isEntering?: boolean]
    /** Fetches what the list of conversations does not show. */
    'refresh-other-screens': [orgId: Uuid, isEntering: boolean]
    /** Either the list of conversations stands, or the user has opened another page. */
    'first-screen-is-done': []
    /** Tells the service that the user is at work in the selected org. */
    'record-resume': []
  }
}

onEvent('select-org', ({ state }, orgId) => {
  if (!state.orgs[orgId]) return undefined
  // The lists of an org get no live changes while another org is selected.
  const isOther = orgId !== state.selectedOrgId
  return [
    isOther && { state: withOutdatedLists({ ...state, selectedOrgId: orgId }) },
    {
      dispatchAll: [
        ['reset-directory-org-users-view', orgId],
        ['refresh-org-user-data', true],
        ['set-view', 'conversations-view'],
      ],
    },
    isOther && { dispatch: ['record-resume'] },
  ]
})

/** What the other screens need would hold up the first one, so it waits for that screen, but no longer than this. */
const longestWaitMs = 1000
const otherScreens = 'refresh-other-screens'

onEvent('refresh-org-user-data', ({ state }, isEntering = false) => {
  const { user, selectedOrgId: orgId } = state
  if (!user.authUser || orgId === null) return undefined
  const org = state.orgStates[orgId]
  const own = findOwnProfile(state)
  const ancestorIds = [...(own?.attrs?.['h/ancestors'] ?? [])].map(({ id }) => id)
  return [
    // Asked for here and not through an event, which would queue it behind the others: the first screen waits for
    // this list, and a browser sends only six requests at a time.
    fetchList(state, ['conversations', orgId, false], { point: 'init', supersede: true }),
    {
      dispatchAll: [
        ['restore-conversation-edit-messages'],
        ['theme/update-stored-copy'],
        ['get-auth-user-notification-counts'],
        ['directory/fetch-shown-records', orgId],
        ['conversations/fetch-shown-addressees', orgId],
        ['poll/count-participants', orgId],
      ],
      dispatchDebounce: { key: otherScreens, event: [otherScreens, orgId, isEntering], delay: longestWaitMs },
      setCrashReportUser: { id: user.authUser.id },
      fetchStale: { orgId, groups: own ? [...getHomeGroupIds(own), ...ancestorIds] : [] },
    },
    org && { fetchStale: { orgId, ...getNamedRecords(org) } },
  ]
})

onEvent('first-screen-is-done', () => ({ dispatchWaiting: otherScreens }))

onEvent(otherScreens, ({ state }, orgId, isEntering) => {
  // Meanwhile the user may have signed out, or gone to another org.
  if (orgId !== state.selectedOrgId) return undefined
  return [
    {
      dispatchAll: [
        ['newsfeed/get-user-feed-timelines', orgId],
        ['newsfeed/update-newsfeeds', orgId],
        ['notifications/update-user-notifications', orgId, { point: 'init' }],
        ['dedup-conversation-participants', orgId],
        ['get-all-auth-user-groups', orgId],
      ],
      // A browser takes long to find its time zone, which only the quiet hours ask for.
      detectLocalization: { ok: ['localization-detected'] },
    },
    isEntering && {
      dispatchAll: [
        ['directory/populate-org-user-memberships', orgId],
        ['directory/populate-org-root-groups', orgId],
      ],
    },
  ]
})

onEvent('record-resume', ({ state: { user, selectedOrgId: orgId, platform } }) => {
  if (!user.authUser || orgId === null || platform.id === null) return undefined
  const params = { orgId, userId: user.authUser.id, platform: platform.id.toLowerCase() }
  return { api: { operation: 'record-resume-event', params, fail: 'ignore' } }
})
