// People's profiles: a colleague's page, the user's own, and the editor.
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineSideView, defineView } from '../../widgets/navigation/views'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import { EditFieldPage } from './EditFieldPage'
import { EditProfilePage } from './EditProfilePage'
import { OwnProfilePage, PersonPage } from './PersonPage'
import './editing.events'
import './personActions'
import './profile.events'
import './profile.subscriptions'
import './redacting.events'

declare module '../../state/viewStack' {
  interface Views {
    'profile-view': true
    'directory/edit-org-user-profile-view': true
    'directory/edit-org-user-profile-field': true
  }
}

defineView('directory-show-org-user-view', PersonPage)
defineSideView('profile-view', OwnProfilePage)
defineView('directory/edit-org-user-profile-view', EditProfilePage)
defineView('directory/edit-org-user-profile-field', EditFieldPage)

defineTab('user-profile', {
  name: 'Profile',
  'material-icon-tag': 'account_circle',
  dispatch: ['show-auth-org-user-profile'],
  views: new Set(['profile-view']),
})

defineSideMenuEntry('profile', { label: 'My Profile', icon: 'account_circle', event: ['show-auth-org-user-profile'] })
