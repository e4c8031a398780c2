// The directory tab: browsing and searching people and groups, their pages, and choosing recipients among them.
import { directoryViewIds } from '../../state/directoryPages'
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { DirectoryPage } from './DirectoryPage'
import { EditGroupMembersPage } from './EditGroupMembersPage'
import { EditGroupPage } from './EditGroupPage'
import { GroupPage } from './GroupPage'
import './browsing.events'
import './directory.subscriptions'
import './group.subscriptions'
import './groupActions'
import './groupEditing.events'
import './groupLists.events'
import './intersection.events'
import './members.events'
import './newGroup.events'
import './privateConversation.events'
import './search.events'
import './selection.events'
import './selection.subscriptions'

declare module '../../state/viewStack' {
  interface Views {
    'directory/membership-list-view': true
    'directory/search-view': true
    'directory/org-drilldown-view': true
    'directory/group-drilldown-view': true
    'directory-edit-group-view': true
    'directory-edit-group-members-view': true
  }
}

for (const id of directoryViewIds) defineView(id, DirectoryPage)
defineView('directory-show-group-view', GroupPage)
defineView('directory-edit-group-view', EditGroupPage)
defineView('directory-edit-group-members-view', EditGroupMembersPage)

defineTab('directory', {
  name: 'Find',
  'material-icon-tag': 'search',
  dispatch: ['directory/set-membership-list-view'],
  views: new Set(directoryViewIds),
  'badge-sub': 'directory/total-group-notifications',
})
