// Choosing when to be alerted: always, never, or in selected hours.
import { type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import { defaultSchedule, type Weekday } from '../../model/people/doNotDisturb'
import type { OrgUser } from '../../model/people/orgUser'
import type { OrgUserChange } from '../../model/people/orgUserChange'
import { getTableName } from '../../model/people/timeZoneNames'
import { changeAlertSettings } from '../../state/alertSettings'
import { updateSelectedOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    /** True is "never", false is "always". */
    'mg-webui.views.manage-notifications/toggle-dnd': [isNever: boolean]
    'mg-webui.views.manage-notifications/toggle-selected-hours': []
    'mg-webui.views.manage-notifications/toggle-day': [day: Weekday]
    'mg-webui.views.manage-notifications/set-hour': [which: 'start-hour' | 'end-hour', hour: number]
    'mg-webui.views.manage-notifications/set-timezone': [name: string]
    'do-not-disturb/cleanup': []
  }
}

function markUpdated(state: State, updated: boolean): State {
  return updateSelectedOrgState(state, (org) => withBranch(org, 'doNotDisturbView', { updated }))
}

function choose(state: State, change: (profile: OrgUser) => OrgUserChange): Outcome {
  return { state: markUpdated(changeAlertSettings(state, change), true) }
}

// The schedule is only switched off, so that its hours and days are back when it is chosen again.
onEvent('mg-webui.views.manage-notifications/toggle-dnd', ({ state }, isNever) =>
  choose(state, () => ({ dnd_flag: isNever, dnd_spec: { 'enabled?': false } })),
)

onEvent('mg-webui.views.manage-notifications/toggle-selected-hours', ({ state }) =>
  choose(state, ({ tz }) => ({
    dnd_flag: null,
    dnd_spec: { 'enabled?': true },
    ...(tz === null && state.platform.tz && { tz: getTableName(state.platform.tz) }),
  })),
)

onEvent('mg-webui.views.manage-notifications/toggle-day', ({ state }, day) =>
  choose(state, ({ dnd_spec }) => {
    const days = new Set((dnd_spec ?? defaultSchedule).days)
    if (!days.delete(day)) days.add(day)
    return { dnd_spec: { days } }
  }),
)

onEvent('mg-webui.views.manage-notifications/set-hour', ({ state }, which, hour) =>
  choose(state, () => ({ dnd_spec: { [which]: hour } })),
)

onEvent('mg-webui.views.manage-notifications/set-timezone', ({ state }, tz) => choose(state, () => ({ tz })))

onEvent('do-not-disturb/cleanup', ({ state }) => ({ state: markUpdated(state, false) }))
