// What every screen may ask about the device, the keyboard and the page.
import { appBuild } from '../core/settings'
import { defineSubscriptions } from '../core/subscriptions'
import type { Platform, Viewport } from '../state/platform'
import { findFacility, hasDeviceBridge } from './bridge'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'push/push-token': () => string | null
    'app/platform': () => Platform
    'app-build': () => string
    platform: () => string | null
    'device-bridge?': () => boolean
    'platform-ios': () => boolean
    'platform-browser?': () => boolean
    'iphone10?': () => boolean
    'ios<11?': () => boolean
    keyboard: () => Platform['keyboard']
    'keyboard-showing': () => boolean
    'keyboard/keyboard-height': () => number | null
    'app-height': () => number | null
    viewport: () => Viewport
    'viewport-width': () => number | null
    'viewport-pixel-width': () => number
    language: () => string | null
    timezone: () => string | null
    'skip-offline?': () => boolean
    'tolvar-lite/enabled?': () => boolean
    'tolvar-lite/iframe?': () => boolean
    'tolvar-lite/platform': () => string | null
    'scroll-counter': () => number
    'download-in-progress?': (url: string) => boolean
  }
}

defineSubscriptions({
  'push/push-token': ({ state }) => state.platform.pushToken,
  'app/platform': ({ state }) => state.platform,
  'app-build': () => findFacility('appInfo')?.build ?? appBuild,
  platform: ({ state }) => state.platform.id,
  'device-bridge?': hasDeviceBridge,
  'platform-ios': ({ state }) => state.platform.id === 'iOS',
  'platform-browser?': ({ state }) => state.platform.id === 'browser',
  'iphone10?': ({ state }) => state.platform.device?.model.startsWith('iPhone10') === true,
  'ios<11?': ({ state: { platform } }) =>
    platform.id === 'iOS' && Number(platform.device?.version.match(/^\d+/)?.[0]) < 11,
  keyboard: ({ state }) => state.platform.keyboard,
  'keyboard-showing': ({ state }) => state.platform.keyboard.showing,
  'keyboard/keyboard-height': ({ state }) => state.platform.keyboard.height,
  'app-height': ({ state }) => {
    const { keyboard, viewport } = state.platform
    return viewport.initialHeight === null
      ? null
      : viewport.initialHeight - (keyboard.showing ? (keyboard.height ?? 0) : 0)
  },
  viewport: ({ state }) => state.platform.viewport,
  'viewport-width': ({ state }) => state.platform.viewport.width,
  'viewport-pixel-width': ({ state }) => {
    const { id, viewport } = state.platform
    return viewport.width === null ? 64 : viewport.width * (id === 'browser' ? 1 : 2)
  },
  language: ({ state }) => state.platform.language,
  timezone: ({ state }) => state.platform.tz,
  'skip-offline?': ({ state }) => state.platform.skipOffline === true,
  'tolvar-lite/enabled?': ({ state }) => state.platform.tolvarLite === true,
  'tolvar-lite/iframe?': ({ state }) => state.platform.id === 'iframe',
  'tolvar-lite/platform': ({ state: { platform } }) => (platform.tolvarLite && platform.tolvarLitePlatform) || null,
  'scroll-counter': ({ state }) => state.platform.scrollCounter,
  'download-in-progress?': ({ state }, url) => state.photoViewer.urls[url] === true,
})
