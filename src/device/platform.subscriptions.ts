// What every screen may ask about the device, the keyboard and the page.
import { appBuild } from '../core/settings'
import { defineSubscriptions } from '../core/subscriptions'
import { findFacility, hasDeviceBridge } from './bridge'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'app-build': () => string
    platform: () => string | null
    'device-bridge?': () => boolean
    'platform-browser?': () => boolean
    'iphone10?': () => boolean
    'ios<11?': () => boolean
    'keyboard-showing': () => boolean
    'viewport-width': () => number | null
    'viewport-pixel-width': () => number
    language: () => string | null
    timezone: () => string | null
    'skip-offline?': () => boolean
    'tolvar-lite/enabled?': () => boolean
    'tolvar-lite/platform': () => string | null
    'download-in-progress?': (url: string) => boolean
  }
}

defineSubscriptions({
  'app-build': () => findFacility('appInfo')?.build ?? appBuild,
  platform: ({ state }) => state.platform.id,
  'device-bridge?': hasDeviceBridge,
  'platform-browser?': ({ state }) => state.platform.id === 'browser',
  'iphone10?': ({ state }) => state.platform.device?.model.startsWith('iPhone10') === true,
  'ios<11?': ({ state: { platform } }) =>
    platform.id === 'iOS' && Number(platform.device?.version.match(/^\d+/)?.[0]) < 11,
  'keyboard-showing': ({ state }) => state.platform.keyboard.showing,
  'viewport-width': ({ state }) => state.platform.viewport.width,
  'viewport-pixel-width': ({ state }) => {
    const { id, viewport } = state.platform
    return viewport.width === null ? 64 : viewport.width * (id === 'browser' ? 1 : 2)
  },
  language: ({ state }) => state.platform.language,
  timezone: ({ state }) => state.platform.tz,
  'skip-offline?': ({ state }) => state.platform.skipOffline === true,
  'tolvar-lite/enabled?': ({ state }) => state.platform.tolvarLite === true,
  'tolvar-lite/platform': ({ state: { platform } }) => (platform.tolvarLite && platform.tolvarLitePlatform) || null,
  'download-in-progress?': ({ state }, url) => state.photoViewer.urls[url] === true,
})
