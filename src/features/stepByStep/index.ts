// The step-by-step flow, which creates and changes group chats, polls and shift swaps, one page for each step.
import { defineView } from '../../widgets/navigation/views'
import { PollStep } from './PollStep'
import { LocationStep, ShiftStep } from './ShiftSteps'
import { PicturePrivacyStep, TopicStep } from './TopicStep'
import { TypeStep } from './TypeStep'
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

defineView('conversations/edit-conversation-type-view', TypeStep)
defineView('conversations/edit-topic-view', TopicStep)
defineView('conversations/edit-poll-conversation-view', PollStep)
defineView('conversations/edit-shiftswap-location-view', LocationStep)
defineView('conversations/edit-shiftswap-conversation-view', ShiftStep)
defineView('conversations/edit-picture-privacy-view', PicturePrivacyStep)
