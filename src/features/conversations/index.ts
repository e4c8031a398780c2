// The conversations tab: its lists and search, muting and archiving, and a conversation's details and preferences.
import { NotificationsControl } from '../../widgets/conversation/NotificationsControl'
import { defineScreenPart } from '../../widgets/conversation/ScreenPart'
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { ConversationsPage } from './ConversationsPage'
import { DetailsControl } from './DetailsControl'
import { DetailsPage } from './DetailsPage'
import { PreferencesPage } from './PreferencesPage'
import './conversations.subscriptions'
import './createMenu'
import './details.events'
import './details.subscriptions'
import './lists.events'
import './participantDoubt.events'
import './participantRecheck.events'
import './search.events'

declare module '../../state/viewStack' {
  interface Views {
    'conversations-view': true
    'conversation-details-view': true
    'conversation/participant-preferences': true
  }
}

defineView('conversations-view', ConversationsPage)
defineView('conversation-details-view', DetailsPage)
defineView('conversation/participant-preferences', PreferencesPage)
defineScreenPart('notificationsControl', NotificationsControl)
defineScreenPart('detailsControl', DetailsControl)

defineTab('conversations', {
  'name-sub': 'conversations/tab-name',
  'material-icon-tag': 'question_answer',
  dispatch: ['conversations/switch-view'],
  views: new Set(['conversations-view']),
  'badge-sub': 'conversations/total-conversation-notifications',
})
