// Changing to another of the user's orgs.
import { read } from '../../core/subscriptions'
import { defineSideView } from '../../widgets/navigation/views'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import { OrgsPage } from './OrgsPage'

declare module '../../state/viewStack' {
  interface Views {
    'orgs-view': true
  }
}

defineSideView('orgs-view', OrgsPage)

defineSideMenuEntry('orgs', {
  label: 'Switch Org',
  icon: 'business',
  event: ['set-view', 'orgs-view'],
  isShown: () => Object.keys(read('orgs')).length > 1,
  countUnread: () => read('total-other-org-notification-counts'),
})
