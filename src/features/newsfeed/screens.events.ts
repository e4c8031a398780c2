// Going from feed to feed and to a timeline, and searching on one of these screens.
import { type EffectsOnly, type Outcome, onEvent, onOpening } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import { type ApiFailure, isNotFound } from '../../model/api/failure'
import type { Uuid } from '../../model/schema'
import { findTimeline, initialTitleSearch } from '../../state/org/feeds'
import { findSelectedOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { allIds } from '../../state/unreadCounts'
import { findTopView, isTopView, pushView, setView, type ViewId, withViewEntry } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'newsfeed/switch-to-newsfeed-view': []
    'newsfeed/switch-to-announcements-view': []
    'newsfeed/switch-to-unread-announcements-view': []
    'timelines/show-org-timeline': [idOrTag: string]
    /** The same, as an org's tab settings may name it. */
    'timelines/push-org-timeline-view': [idOrTag: string]
    'timelines/fetch-org-timeline-failure': [failure: ApiFailure]
    /** Searches on the screen that is on top. A blank text ends the search. */
    'newsfeed/start-title-search': [orgId: Uuid | null, text: string]
  }
}

/** These screens share their header, so one follows the other without sliding. */
const inPlace = { pushTransition: null, popTransition: null }

const scrollHome: EffectsOnly = { dispatch: ['scroll-container/do-scroll-to-home'] }

function open(state: State, view: ViewId): Outcome {
  return isTopView(state, view) ? scrollHome : { state: pushView(state, { view, ...inPlace }) }
}

onOpening('newsfeed/switch-to-newsfeed-view', ({ state }) => {
  const orgId = state.selectedOrgId
  return [
    { state: setView(state, { view: 'newsfeed/newsfeed-view' }) },
    isTopView(state, 'newsfeed/newsfeed-view') && scrollHome,
    orgId !== null && { dispatch: ['clear-auth-user-notification-count', orgId, 'timeline', allIds] },
  ]
})

onOpening('newsfeed/switch-to-announcements-view', ({ state }) => open(state, 'newsfeed/announcements-view'))

onOpening('newsfeed/switch-to-unread-announcements-view', ({ state }) => {
  const orgId = state.selectedOrgId
  return [
    open(state, 'newsfeed/unread-announcements-view'),
    orgId !== null && { dispatch: ['winlist/remove-skippable-items', ['feed', orgId, 'unread-announcements']] },
  ]
})

onOpening('timelines/show-org-timeline', ({ state }, idOrTag) => {
  const [org, orgId] = [findSelectedOrgState(state), state.selectedOrgId]
  if (!org || orgId === null) return undefined
  const view = 'timelines/show-org-timeline-view'
  if (isTopView(state, view) && org.timelineView.selectedTimelineIdOrTag === idOrTag) return scrollHome

  const selection = { selectedTimelineIdOrTag: idOrTag }
  const selected = updateSelectedOrgState(state, () => withBranch(org, 'timelineView', selection))
  const snapshot = { orgStates: { [orgId]: { timelineView: selection } } }
  return [
    { state: pushView(selected, { view, ...inPlace, marker: 'conversation-list', state: snapshot }) },
    !findTimeline(org, orgId, idOrTag) && {
      api: {
        operation: 'find-org-timeline',
        params: { orgId, timelineIdOrTag: idOrTag },
        ok: ['rx-find-timeline', orgId],
        fail: ['timelines/fetch-org-timeline-failure'],
      },
    },
  ]
})

onOpening('timelines/push-org-timeline-view', (_, idOrTag) => ({ dispatch: ['timelines/show-org-timeline', idOrTag] }))

// A hashtag that no post carries has no timeline, which is no failure.
onEvent(
  'timelines/fetch-org-timeline-failure',
  (_, failure) => !isNotFound(failure) && { dispatch: ['report-api-failure', failure] },
)

// The text is kept with the screen, so that each screen has its own search when it is on top again. The screen then
// shows the list of results for that text, which fetches its pages like any other list.
onEvent('newsfeed/start-title-search', ({ state }, _orgId, searchText) => {
  const top = findTopView(state)
  if (!top || top.searchText === searchText) return undefined
  const searching = withViewEntry(state, state.viewStack.length - 1, { searchText })
  return { state: updateSelectedOrgState(searching, () => ({ newsfeedTitleSearchView: initialTitleSearch })) }
})
