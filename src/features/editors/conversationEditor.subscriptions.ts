// What the pages of the group-chat editor and the poll editor read.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { ConversationAddresseeRole } from '../../model/conversations/kinds'
import type { Uuid } from '../../model/schema'
import type { ConversationEditor, EditedConversationAddressee, EditedPoll } from '../../state/org/conversationEditor'
import { readOrg } from '../../state/org/readOrg'
import { getAddressees, getRole } from './addressees'
import { isOwner, isReadyToSubmit } from './conversationEditor'
import { isValidPoll } from './editedPoll'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversation-editor': () => ConversationEditor | undefined
    'conversation-editor/creator-id': () => Uuid | null | undefined
    'conversation-editor/auth-user-can-edit?': () => boolean
    'conversation-editor/ready-to-submit?': () => boolean
    /** With the removed ones, without the owner. */
    'conversation-editor/addressees': (role: ConversationAddresseeRole) => EditedConversationAddressee[]
    'poll-editor/edited-poll': () => EditedPoll | undefined
    'poll-editor/ready-to-submit?': () => boolean
  }
}

defineSubscriptions({
  'conversation-editor': () => readOrg('conversationEditor') ?? undefined,
  'conversation-editor/creator-id': () => {
    const editor = read('conversation-editor')
    return editor?.activity === 'create' ? read('auth-user-id') : editor?.creatorId
  },
  'conversation-editor/auth-user-can-edit?': () => {
    const editor = read('conversation-editor')
    if (!editor) return false
    return editor.activity === 'create' || read('conversations/auth-user-can-edit-conversation?', editor.id)
  },
  'conversation-editor/ready-to-submit?': () => isReadyToSubmit(read('conversation-editor')),
  'conversation-editor/addressees': (_, role) => {
    const editor = read('conversation-editor')
    return editor ? getAddressees(editor).filter((one) => getRole(one) === role && !isOwner(editor, one)) : []
  },
  'poll-editor/edited-poll': () => readOrg('pollEditor')?.poll,
  'poll-editor/ready-to-submit?': () => {
    const poll = read('poll-editor/edited-poll')
    return poll !== undefined && isValidPoll(poll) && read('conversation-editor/ready-to-submit?')
  },
})
