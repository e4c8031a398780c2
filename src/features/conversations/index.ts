// The conversations tab: the recent and the archived conversations.
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { ConversationsPage } from './ConversationsPage'
import './archiveDoubt.events'
import './conversations.subscriptions'
import './lists.events'
import './recheck.events'

declare module '../../state/viewStack' {
  interface Views {
    'conversations-view': true
  }
}

defineView('conversations-view', ConversationsPage)

defineTab('conversations', {
  'name-sub': 'conversations/tab-name',
  'material-icon-tag': 'question_answer',
  dispatch: ['conversations/switch-view'],
  views: new Set(['conversations-view']),
  'badge-sub': 'conversations/total-conversation-notifications',
})
