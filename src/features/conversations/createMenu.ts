// The menu in the header of the conversations tab, from which a new conversation is started.
import { permissionKeys } from '../../model/permissions/keys'
import { cancelItem, defineMenu } from '../../widgets/contextMenu/menus'

declare module '../../widgets/contextMenu/menus' {
  interface Menus {
    'create-conversation': null
  }
}

const requiredPermissions = [permissionKeys.createGroupConversation]

defineMenu('create-conversation', () => [
  {
    label: { icon: 'question_answer', text: 'Group Chat' },
    action: ['group-chat-editor/start-new-conversation'],
    requiredPermissions,
  },
  { label: { icon: 'equalizer', text: 'Poll' }, action: ['poll-editor/start-new-poll'], requiredPermissions },
  { label: { icon: 'face', text: 'Private Message' }, action: ['private-conversation/start-user-selection'] },
  cancelItem,
])
