// What the phone's packaging offers the page. The bridge starts after the page, so nothing here is cached.

export type OnSuccess<Value = void> = (value: Value) => void
export type OnFailure = (failure?: unknown) => void

/** The global `device`. The bridge counts as present as soon as this object exists. */
export interface BridgeDevice {
  platform?: string
  version?: string
  bridgeVersion?: string
  model?: string
  uuid?: string
  manufacturer?: string
  isVirtual?: boolean
  serial?: string
}

export interface PermissionAnswer {
  hasPermission: boolean
}

type Transition = (options: Record<string, string | number>, ok: OnSuccess, fail: OnFailure) => void

/** Every facility, by name. Any of them may be missing. The larger ones are declared beside their effects. */
export interface Bridge {
  appInfo: { build?: string }
  backButton: { goBack?(ok: OnSuccess, fail: OnFailure): void }
  dialogs: {
    alert(message: string, onClose: () => void, title: string, label: string): void
    /** Buttons count from 1, in the order of the labels; 0 means that the dialog was dismissed. */
    confirm(message: string, onAnswer: (button: number) => void, title: string, labels: string[]): void
  }
  globalization: {
    getDatePattern?(ok: OnSuccess<{ iana_timezone?: string | null }>, fail: OnFailure): void
    getPreferredLanguage?(ok: OnSuccess<{ value?: string | null }>, fail: OnFailure): void
  }
  /** "_system" hands the address to the phone's default browser. */
  inAppBrowser: { open(address: string, target: '_blank' | '_system', options?: string): void }
  keyboard: { hideFormAccessoryBar?(hide: boolean): void }
  logger: { level(level: string): void }
  pageTransitions: Record<'slide' | 'fade' | 'drawer', Transition> & {
    executePendingTransition(ok: OnSuccess, fail: OnFailure): void
  }
  permissions: {
    READ_EXTERNAL_STORAGE: string
    checkPermission(permission: string, ok: OnSuccess<PermissionAnswer>, fail: OnFailure): void
    requestPermission(permission: string, ok: OnSuccess<PermissionAnswer>, fail: OnFailure): void
  }
  splashScreen: { hide(): void }
  statusBar: { backgroundColorByHexString?(colour: string): void }
  universalLinks: {
    subscribe(eventName: string, listener: (link: { params?: unknown }) => void): void
    unsubscribe(eventName: string): void
  }
}

export type FacilityName = keyof Bridge

declare global {
  var device: BridgeDevice | undefined
  /** The packaging calls it with the address whenever the app is opened through its own URL scheme. */
  var handleOpenURL: ((address: string) => void) | undefined
  interface Navigator {
    readonly connection?: { type?: string; effectiveType?: string }
  }
  interface WindowEventMap {
    keyboardWillShow: Event
  }
}

/** The names that lead from the page's globals to a facility. */
export function getFacilityPath(name: FacilityName): string[] {
  return name === 'dialogs' ? ['navigator', 'notification'] : ['deviceBridge', name]
}

export function hasDeviceBridge(): boolean {
  return globalThis.device !== undefined
}

export function findFacility<Name extends FacilityName>(name: Name): Bridge[Name] | undefined {
  if (!hasDeviceBridge()) return undefined
  const found = getFacilityPath(name).reduce<unknown>((owner, key) => Object(owner)[key], globalThis)
  return (found ?? undefined) as Bridge[Name] | undefined
}

/** For work that cannot do without the facility: the error ends up in the effect's `fail` event. */
export function getFacility<Name extends FacilityName>(name: Name): Bridge[Name] {
  const facility = findFacility(name)
  if (!facility) throw new Error(`The device has no ${name} facility`)
  return facility
}
