// The admin console: an org's figures, bulk actions with their jobs, and managing one person.
import { read } from '../../core/subscriptions'
import { isOrgAdmin } from '../../model/people/rights'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import './admin.subscriptions'
import './bulkAction.events'
import './console.events'
import './managedUser.events'
import './admin.css'

declare module '../../state/viewStack' {
  interface Views {
    'admin-console-view': true
    'admin-console-edit-action': true
    'admin-console-manage-user-search': true
    'admin-console-manage-user': true
  }
}

defineSideMenuEntry('admin', {
  label: 'Admin Console',
  icon: 'build',
  event: ['admin-console/admin-console'],
  isShown: () => isOrgAdmin(read('auth-org-user-profile')),
})
