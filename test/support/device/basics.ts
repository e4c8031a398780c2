// The small facilities of the simulated device. Most only need their calls recorded, which the simulator does.
import { simulate } from './simulator'

declare module './simulator' {
  interface DeviceSettings {
    /** The button that the user presses in a confirmation: 1 cancels, and 2, the default, confirms. */
    dialogButton?: number
    language?: string | null
    timeZone?: string | null
    /** Whether the user grants it when asked, the default, or had done so before. */
    storagePermission?: 'held' | 'grants' | 'refuses'
  }
}

export const basics = [
  simulate('appInfo', () => ({ build: '2.8.9.41' })),
  simulate('backButton', ({ answer }) => ({ goBack: (ok, fail) => answer(ok, fail, () => {}) })),

  simulate('dialogs', ({ settings, answer }) => ({
    alert: (_, onClose) => answer(onClose, undefined, () => {}),
    confirm: (_, onAnswer) => answer(onAnswer, undefined, () => settings.dialogButton ?? 2),
  })),

  simulate('globalization', ({ settings, answer }) => ({
    getDatePattern: (ok, fail) => answer(ok, fail, () => ({ iana_timezone: settings.timeZone ?? null })),
    getPreferredLanguage: (ok, fail) => answer(ok, fail, () => ({ value: settings.language ?? null })),
  })),

  simulate('inAppBrowser', () => ({ open() {} })),
  simulate('keyboard', () => ({ hideFormAccessoryBar() {} })),
  simulate('logger', () => ({ level() {} })),
  simulate('pageTransitions', () => ({ slide() {}, fade() {}, drawer() {}, executePendingTransition() {} })),

  simulate('permissions', ({ settings, answer }) => ({
    READ_EXTERNAL_STORAGE: 'read-storage',
    checkPermission: (_, ok, fail) =>
      answer(ok, fail, () => ({ hasPermission: settings.storagePermission === 'held' })),
    requestPermission: (_, ok, fail) =>
      answer(ok, fail, () => ({ hasPermission: settings.storagePermission !== 'refuses' })),
  })),

  simulate('splashScreen', () => ({ hide() {} })),
  simulate('statusBar', () => ({ backgroundColorByHexString() {} })),

  // A test opens a link by firing an event of the subscribed name, with the link's `params`.
  simulate('universalLinks', () => {
    let subscription = new AbortController()
    return {
      subscribe: (eventName, listener) =>
        document.addEventListener(eventName, (event) => listener({ params: Object(event).params }), {
          signal: subscription.signal,
        }),
      unsubscribe() {
        subscription.abort()
        subscription = new AbortController()
      },
    }
  }),
]
