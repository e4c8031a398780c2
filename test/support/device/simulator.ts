// The part of the simulated device that runs inside the page. It is sent there as text, and so is every facility:
// these functions may use their arguments and the page's globals, but nothing that their file imports or defines.
import type { Bridge, BridgeDevice, FacilityName, OnFailure } from '../../../src/device/bridge'

/** What a test decides about the device. A facility's file adds its own by `declare module`. */
export interface DeviceSettings {
  facts?: BridgeDevice
  /** "wifi" unless set. */
  connection?: string
  /** The bridge appears only when the test calls `start`. */
  isLate?: boolean
  missing?: FacilityName[]
  /** These facilities report a failure to every call. */
  refusing?: FacilityName[]
  /** How many milliseconds a facility takes to answer. */
  slow?: Partial<Record<FacilityName, number>>
}

/** A call that the app made: the method's name, then its arguments without the callbacks. */
export type Call = [method: string, ...args: unknown[]]

export interface Simulator {
  /** Tests change these while the page runs, so read them at each call. */
  settings: DeviceSettings
  calls: Partial<Record<FacilityName, Call[]>>
  start(): void
  /** Fires an event of the bridge: the keyboard's on the window, all others on the document. */
  fire(name: string, fields?: object): void
}

interface FacilityTools {
  settings: DeviceSettings
  /** Answers later, as a bridge does. `fail` gets what `getValue` throws; `slow` and `refusing` are obeyed. */
  answer<Value>(ok: (value: Value) => void, fail: OnFailure | undefined, getValue: () => Value | Promise<Value>): void
}

type SimulatedFacility = { name: FacilityName; create: (tools: FacilityTools) => object }

export function simulate<Name extends FacilityName>(
  name: Name,
  create: (tools: FacilityTools) => Bridge[Name],
): SimulatedFacility {
  return { name, create }
}

declare global {
  var simulator: Simulator
}

export function bootSimulator(settings: DeviceSettings, facilities: (SimulatedFacility & { path: string[] })[]): void {
  const calls: Simulator['calls'] = {}

  function createRecorded({ name, create }: SimulatedFacility): object {
    const answer: FacilityTools['answer'] = (ok, fail, getValue) => {
      const work = async () => (settings.refusing?.includes(name) ? Promise.reject('refused') : getValue())
      setTimeout(() => work().then(ok, (failure) => fail?.(failure)), settings.slow?.[name] ?? 0)
    }
    const facility: Record<string, unknown> = { ...create({ settings, answer }) }
    for (const [method, member] of Object.entries(facility)) {
      if (typeof member !== 'function') continue
      facility[method] = (...args: unknown[]) => {
        calls[name] = [...(calls[name] ?? []), [method, ...args.filter((arg) => typeof arg !== 'function')]]
        return member.apply(facility, args)
      }
    }
    return facility
  }

  function put(path: string[], value: unknown): void {
    let owner = Object(globalThis)
    for (const key of path.slice(0, -1)) owner = owner[key] ??= {}
    Object.defineProperty(owner, String(path.at(-1)), { value, configurable: true, writable: true })
  }

  function fire(name: string, fields = {}): void {
    const target = name.startsWith('keyboard') ? window : document
    target.dispatchEvent(Object.assign(new Event(name), fields))
  }

  function start(): void {
    for (const facility of facilities) {
      put(facility.path, settings.missing?.includes(facility.name) ? undefined : createRecorded(facility))
    }
    put(['navigator', 'connection'], {
      get type() {
        return settings.connection ?? 'wifi'
      },
    })
    put(['device'], {
      platform: 'Android',
      version: '13',
      bridgeVersion: '9.0.0',
      model: 'Simulated phone',
      uuid: 'simulated-phone-1',
      manufacturer: 'Example',
      isVirtual: true,
      serial: 'unknown',
      ...settings.facts,
    })
    fire('deviceready')
  }

  globalThis.simulator = { settings, calls, start, fire }
  if (!settings.isLate) start()
}
