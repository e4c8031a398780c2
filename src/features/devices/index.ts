// The page of a person's devices and sign-in addresses, and the two ways to it.
import { canManageDevices } from '../../model/people/rights'
import { definePersonAction } from '../../widgets/people/actions.subscriptions'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'

declare module '../../state/viewStack' {
  interface Views {
    'manage-devices-view': true
  }
}

defineSideMenuEntry('devices', { label: 'My Devices', icon: 'phone_iphone', event: ['manage-devices/manage-devices'] })

definePersonAction(
  'devices',
  ({ user_id }, viewer) =>
    user_id !== viewer.user_id &&
    canManageDevices(viewer) && {
      label: 'Register Devices',
      icon: 'phonelink_setup',
      event: ['manage-devices/manage-devices', user_id],
    },
)
