// An open conversation: reading its messages, and writing, editing and deleting one's own.
import { defineView } from '../../widgets/navigation/views'
import { ConversationPage } from './ConversationPage'
import './arriving.events'
import './draftTarget'
import './drafts.events'
import './editing.events'
import './menu.events'
import './messages.subscriptions'
import './opening.events'
import './paging.events'
import './reading.events'
import './sending.events'
import './typing.events'

declare module '../../state/viewStack' {
  interface Views {
    'conversation-show-messages-view': true
  }
}

defineView('conversation-show-messages-view', ConversationPage)
