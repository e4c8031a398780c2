// The activity tab: mentions, replies, comments and reactions, and what could not be sent.
import { read } from '../../core/subscriptions'
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { ActivityPage } from './ActivityPage'
import './list.events'
import './marking.events'
import './opening.events'
import './activity.css'

declare module '../../state/viewStack' {
  interface Views {
    'notifications/user-notifications-view': true
  }
}

// The imports without names above matter for their effect: loading them registers the list and the
// event handlers that the page relies on.
defineView('notifications/user-notifications-view', ActivityPage)

defineTab('activity', {
  name: 'Activity',
  'material-icon-tag': 'notifications',
  dispatch: ['notifications/switch-to-user-notifications-view'],
  views: new Set(['notifications/user-notifications-view']),
  'badge-sub': 'notifications/total-activity-notifications',
  'show-badge-count?': false,
  // A function, so the subscription is read when the tab asks and not once while the module loads.
  // Failures that have been read no longer give a warning.
  hasWarning: () => read('unread-notification-failures?'),
})
