// An open conversation: reading its messages, acting on them, and writing one's own. It also shows a post's comments.
import { defineView } from '../../widgets/navigation/views'
import { ConversationPage } from './ConversationPage'
import { ReceiptsPage } from './ReceiptsPage'
import './arriving.events'
import './delivering.events'
import './draftTarget'
import './drafts.events'
import './editing.events'
import './menu.events'
import './messages.subscriptions'
import './opening.events'
import './paging.events'
import './reading.events'
import './receipts.events'
import './receipts.subscriptions'
import './translating.events'
import './sending.events'
import './typing.events'
import './unsentTargets'

declare module '../../state/viewStack' {
  interface Views {
    'conversation-show-messages-view': true
    'newsfeed/show-comments-view': true
    'conversations/show-unread-ticks-view': true
  }
}

defineView('conversation-show-messages-view', ConversationPage)
defineView('newsfeed/show-comments-view', ConversationPage)
defineView('conversations/show-unread-ticks-view', ReceiptsPage)
