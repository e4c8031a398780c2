// The devices and addresses of the person who is shown.
import { defineSubscriptions } from '../../core/subscriptions'
import { readOrg } from '../../state/org/readOrg'
import type { DevicesView } from './channels'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'manage-devices/view': () => DevicesView | undefined
  }
}

defineSubscriptions({ 'manage-devices/view': () => readOrg('manageDevicesView') })
