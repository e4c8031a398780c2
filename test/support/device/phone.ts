// The simulated device in a journey: what the owner of a phone does with it, and what the app asked of it.
import type { Page } from '@playwright/test'
import type { FacilityName } from '../../../src/device/bridge'
import { facilities } from './facilities'
import { dataDirectory } from './files'
import { bootSimulator, type Call, type DeviceSettings } from './simulator'

export class Phone {
  readonly page: Page

  /** For a page that `installPhone` has prepared, as `visit(name, { phone })` does. */
  constructor(page: Page) {
    this.page = page
  }

  /** The changes outlast a reload. */
  async set(changes: DeviceSettings) {
    const change = (settings: DeviceSettings) => void Object.assign(simulator.settings, settings)
    await this.page.addInitScript(change, changes)
    await this.page.evaluate(change, changes)
  }

  /** Since the page was loaded. For use with `expect.poll`. */
  calls(facility: FacilityName): Promise<Call[]> {
    return this.page.evaluate((name) => simulator.calls[name] ?? [], facility)
  }

  /** The content of a file in the app's data area; null when there is none. */
  readFile(path: string): Promise<string | null> {
    return this.page.evaluate((url) => localStorage.getItem(url), dataDirectory + path)
  }

  fire(name: string, fields: object = {}) {
    return this.page.evaluate((event) => simulator.fire(event.name, event.fields), { name, fields })
  }

  startBridge = () => this.page.evaluate(() => simulator.start())
  pause = () => this.fire('pause')
  resume = () => this.fire('resume')
  allowPush = (registrationId: string) => this.fire('push-registration', { registrationId })
  pressBack = () => this.fire('backbutton')
  showKeyboard = (keyboardHeight: number) => this.fire('keyboardWillShow', { keyboardHeight })
  hideKeyboard = () => this.fire('keyboardDidHide')
  openAppLink = (address: string) => this.page.evaluate((url) => handleOpenURL?.(url), address)
  openUniversalLink = (params: Record<string, string>) => this.fire('tolvarlink', { params })

  /** Only what the bridge reports, such as "wifi", "4g" or "none". The stand-in's controls cut the network itself. */
  async connect(connection: string) {
    await this.set({ connection })
    await this.fire(connection === 'none' ? 'offline' : 'online')
  }
}

/** From its next load on, the page runs on a simulated phone. */
export async function installPhone(page: Page, settings: DeviceSettings): Promise<void> {
  const texts = facilities.map(({ create, ...facility }) => `{ ...${JSON.stringify(facility)}, create: ${create} }`)
  await page.addInitScript(`(${bootSimulator})(${JSON.stringify(settings)}, [${texts.join()}])`)
}
