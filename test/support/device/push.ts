// The push facility of the simulated device.
import { simulate } from './simulator'

declare module './simulator' {
  interface DeviceSettings {
    /** What the phone registers with. Null is a user who has not allowed notifications; see `Phone.allowPush`. */
    pushToken?: string | null
    /** The ids of the channels that an earlier start has made. */
    channels?: string[]
  }
}

export const push = simulate('push', ({ settings, answer }) => ({
  listChannels: (ok, fail) =>
    answer(ok, fail, () =>
      (settings.channels ?? []).map((id) => ({ id, description: id, importance: 3, vibration: true, visibility: 0 })),
    ),
  createChannel: (_, ok, fail) => answer(ok, fail, () => {}),
  init(_, onRegistration) {
    const { pushToken = 'simulated-push-token' } = settings
    if (pushToken !== null) answer(onRegistration, undefined, () => ({ registrationId: pushToken }))
    // The unit tests of one file share their document, where the devices of earlier tests still listen.
    document.addEventListener('push-registration', (event) => {
      if (simulator.settings === settings) onRegistration(Object(event))
    })
  },
  setBadgeNumber() {},
}))
