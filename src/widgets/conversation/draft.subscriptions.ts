// The draft that the post editor and the step-by-step flow show.
import { defineSubscriptions } from '../../core/subscriptions'
import type { Draft } from '../../state/org/conversationDraft'
import { initialEditConversationView } from '../../state/org/editConversationView'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'conversations/edit-conversation-view': () => Draft
  }
}

defineSubscriptions({
  'conversations/edit-conversation-view': () => readOrg('editConversationView') ?? initialEditConversationView,
})
