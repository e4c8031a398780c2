// The conversations tab: the recent and the archived conversations.
import { defineTab } from '../../widgets/frames/tabs.subscriptions'
import { defineView } from '../../widgets/views'
import { ConversationsPage } from './ConversationsPage'
import './conversations.subscriptions'
import './lists.events'

defineView('conversations-view', ConversationsPage)

defineTab('conversations', {
  'name-sub': 'conversations/tab-name',
  'material-icon-tag': 'question_answer',
  dispatch: ['conversations/switch-view'],
  views: new Set(['conversations-view']),
  'badge-sub': 'conversations/total-conversation-notifications',
})
