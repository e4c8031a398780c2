// The two settings pages of the side menu: notification alerts, and everything else.
import { defineSideView } from '../../widgets/navigation/views'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import { AlertsPage } from './AlertsPage'
import { SettingsPage } from './SettingsPage'
import './alerts.events'
import './settings.css'

declare module '../../state/viewStack' {
  interface Views {
    'manage-notifications-view': true
    'manage-settings-view': true
  }
}

defineSideView('manage-notifications-view', AlertsPage)
defineSideView('manage-settings-view', SettingsPage)

defineSideMenuEntry('notifications', {
  label: 'Notification Preferences',
  icon: 'notifications',
  pausedIcon: 'notifications_paused',
  event: ['set-view', 'manage-notifications-view'],
})

defineSideMenuEntry('settings', { label: 'Settings', icon: 'settings', event: ['set-view', 'manage-settings-view'] })
