// The simulated device in a unit test, which needs the happy-dom environment.
import { onTestFinished } from 'vitest'
import { facilities } from './facilities'
import { bootSimulator, type DeviceSettings, type Simulator } from './simulator'

/** The device is there until the test ends. Its facilities answer on a timer. It gives a push token only when set. */
export function simulateDevice(settings: DeviceSettings = {}): Simulator {
  bootSimulator({ pushToken: null, ...settings }, facilities)
  onTestFinished(() => {
    globalThis.device = undefined
    localStorage.clear()
    Reflect.deleteProperty(navigator, 'connection')
  })
  return simulator
}
