// Where the client runs. Nothing is cached: the device object exists only once the bridge has started.
import { isVersionAtLeast } from '../model/versions'

/** "iframe", the device's own name such as "iOS", "browser", or "node" without a page. */
export function getPlatform(): string {
  const page = globalThis.window as Window | undefined
  if (page?.parent && page.parent !== page) return 'iframe'
  return globalThis.device?.platform || (page ? 'browser' : 'node')
}

export function getPlatformKeyword(): string {
  return getPlatform().toLowerCase()
}

export const isBrowser = () => getPlatform() === 'browser'
export const isIframe = () => getPlatform() === 'iframe'
export const isIos = () => getPlatform() === 'iOS'
export const isAndroid = () => getPlatformKeyword() === 'android'
export const isMobile = () => isAndroid() || isIos() || getPlatformKeyword() === 'windows'

/** A platform that the table does not name passes, and so does a device that tells no version. */
export function isMinVersionOk(minimumByPlatform: Partial<Record<string, string>>): boolean {
  const version = globalThis.device?.version
  const minimum = minimumByPlatform[getPlatformKeyword()]
  return !version || !minimum || isVersionAtLeast(version, minimum)
}

const pollEveryMs = 100

/** The ready event may have passed before anybody listened, so the device is polled as well. */
export function whenDeviceIsReady(): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearInterval(poll)
      resolve()
    }
    // A slow bridge offers the device before it can name it. The app would take itself for a browser's.
    const check = () => globalThis.device?.platform && finish()
    const poll = setInterval(check, pollEveryMs)
    document.addEventListener('deviceready', finish, { once: true })
    check()
  })
}
