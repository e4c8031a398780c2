// Snoozing all alerts, and muting one kind of them.
import { onEvent } from '../../core/events'
import { getNextFullHour, hourInMs } from '../../model/dates'
import type { OrgUserGlobalMuteToggle } from '../../model/notifications/mute'
import { changeAlertSettings } from '../../state/alertSettings'

declare module '../../core/events' {
  interface Events {
    'mg-webui.views.manage-notifications/toggle-snooze': []
    'mg-webui.views.manage-notifications/add-snooze-hours': [hours: number]
    'mg-webui.views.manage-notifications/toggle-mute': [toggle: OrgUserGlobalMuteToggle]
  }
}

onEvent('mg-webui.views.manage-notifications/toggle-snooze', ({ state, now }) => ({
  state: changeAlertSettings(state, ({ snooze_until }) => ({
    snooze_until: snooze_until ? null : getNextFullHour(now),
  })),
}))

// A snooze that has run out is extended from now, and none is shortened into the past.
onEvent('mg-webui.views.manage-notifications/add-snooze-hours', ({ state, now }, hours) => ({
  state: changeAlertSettings(state, ({ snooze_until: end }) => {
    const moved = new Date((end && end > now ? end : now).getTime() + hours * hourInMs)
    return moved > now ? { snooze_until: moved } : {}
  }),
}))

onEvent('mg-webui.views.manage-notifications/toggle-mute', ({ state }, toggle) => ({
  state: changeAlertSettings(state, ({ mute }) => ({ mute: { [toggle]: !mute[toggle] } })),
}))
