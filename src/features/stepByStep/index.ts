// The step-by-step flow, which creates and changes group chats, polls and shift swaps, one page for each step.
import './changing.events'
import './saving.events'
import './steps.events'

declare module '../../state/viewStack' {
  interface Views {
    'conversations/edit-conversation-type-view': true
    'conversations/edit-topic-view': true
    'conversations/edit-poll-conversation-view': true
    'conversations/edit-shiftswap-location-view': true
    'conversations/edit-shiftswap-conversation-view': true
    'conversations/edit-picture-privacy-view': true
  }
}
