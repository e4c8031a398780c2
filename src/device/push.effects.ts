// The phone's push notifications: the token by which the service reaches this device, and the app icon's badge.
// The phone shows the alerts itself. A tap on one does no more than open the app.
import { dispatch, onEffect } from '../core/events'
import { hideFromLog, log } from '../core/log'
import { type Bridge, findFacility, hasDeviceBridge, type OnSuccess } from './bridge'
import { callBridge, routeOutcome } from './outcome'
import { isAndroid, isMinVersionOk } from './platform'

interface Channel {
  id: string
  description: string
  importance: number
  vibration: boolean
  /** The empty text is silence. */
  sound?: string
  visibility: number
}

interface PushListeners {
  onRegistration(registration: { registrationId?: string }): void
  /** For one that arrives while the app is open. */
  onNotification(notification: unknown): void
}

declare module './bridge' {
  interface Bridge {
    push: {
      /** Only Android has channels. */
      listChannels(ok: OnSuccess<Channel[]>, fail: OnFailure): void
      createChannel(channel: Channel, ok: OnSuccess, fail: OnFailure): void
      init(
        options: Record<'android' | 'ios', object>,
        onRegistration: PushListeners['onRegistration'],
        onNotification: PushListeners['onNotification'],
      ): void
      setBadgeNumber(count: number): void
    }
  }
}

declare module '../core/events' {
  interface Effects {
    /** Sets push up once in the page's life. */
    initPush: true
    setAppIconBadgeNumber: number
  }
}

const loud = { importance: 5, vibration: true, visibility: 0 }
const silent = { vibration: false, sound: '' }

/** The service names these ids in its alerts. */
const channels: Channel[] = [
  { id: 'private-messages', description: 'Private messages', ...loud },
  { id: 'mentions', description: 'Mentions', ...loud },
  { id: 'group-messages', description: 'Group messages', importance: 3, ...silent, visibility: 0 },
  { id: 'announcements', description: 'Announcements', ...loud },
  { id: 'default', description: 'Default', ...loud },
  { id: 'PushPluginChannel', description: 'Background notifications', importance: 1, ...silent, visibility: -1 },
]

/** The facility whose set-up has begun, and the one whose set-up has finished. */
let starting: Bridge['push'] | undefined
let started: Bridge['push'] | undefined
/** The counts may arrive before the set-up has finished. */
let badgeNumber: number | undefined

/** A channel that exists is left alone: the user may have changed its settings. */
async function ensureChannels(push: Bridge['push']): Promise<void> {
  const existing = await callBridge<Channel[]>('failed to list channels', (ok, fail) => push.listChannels(ok, fail))
  for (const channel of channels.filter(({ id }) => !existing.some((other) => other.id === id))) {
    log.info('create-channel', channel)
    await callBridge('failed to create a channel', (ok, fail) => push.createChannel(channel, ok, fail))
  }
}

function listenForToken(): PushListeners['onRegistration'] {
  let lastToken: string | undefined
  return ({ registrationId: token }) => {
    if (!token || token === lastToken) return log.info('on-registration: ignoring repeat event')
    lastToken = token
    hideFromLog(token)
    log.info('on-registration: registering push-token')
    dispatch('push/record-push-token', { token })
  }
}

async function start(push: Bridge['push']): Promise<void> {
  if (isAndroid()) await ensureChannels(push)
  const icon = isMinVersionOk({ android: '8.0' }) ? 'mipmap/ic_launcher_foreground' : 'drawable/push_icon'
  const options = {
    android: { icon, clearBadge: false, clearNotifications: true },
    ios: { alert: true, badge: true, sound: true, clearBadge: false },
  }
  // A notification's content is somebody's message, and stays out of the log.
  push.init(options, listenForToken(), () => log.info('mg-webui.platform.push/on-notification'))
  started = push
  if (badgeNumber !== undefined) push.setBadgeNumber(badgeNumber)
}

onEffect('initPush', () => {
  const push = findFacility('push')
  if (!push && hasDeviceBridge()) log.warn('The push facility is not available')
  if (!push || push === starting) return
  starting = push
  routeOutcome({}, () => start(push))
})

onEffect('setAppIconBadgeNumber', (count) => {
  badgeNumber = count
  started?.setBadgeNumber(count)
})
