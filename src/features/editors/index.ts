// The editors in which group chats and polls are created, looked at, changed and retired.
import { canStartGroupChat } from '../../model/people/reach'
import { defineView } from '../../widgets/navigation/views'
import { defineGroupAction } from '../../widgets/people/actions.subscriptions'
import { GroupChatEditorPage } from './GroupChatEditorPage'
import { PollEditorPage } from './PollEditorPage'
import './changing.events'
import './conversationEditor.subscriptions'
import './opening.events'
import './pollEditor.events'
import './saving.events'

declare module '../../state/viewStack' {
  interface Views {
    'group-chat-editor': true
    'poll/editor': true
  }
}

defineView('group-chat-editor', GroupChatEditorPage)
defineView('poll/editor', PollEditorPage)

defineGroupAction('chat', (group, viewer) => ({
  label: 'Start Tolk',
  icon: 'question_answer',
  event: canStartGroupChat(viewer, group)
    ? ['group-chat-editor/start-new-conversation', { addressees: [['group', group.id]] }]
    : null,
}))
