// Polls: voting, and the results.
import { defineScreenPart } from '../../widgets/conversation/ScreenPart'
import { defineView } from '../../widgets/navigation/views'
import { PollPage } from './PollPage'
import { ResultsControl, VotePrompt } from './VotePrompt'
import './polls.events'
import './polls.subscriptions'

declare module '../../state/viewStack' {
  interface Views {
    'poll/results-view': true
  }
}

defineView('poll/results-view', PollPage)
defineScreenPart('pollControl', ResultsControl)
defineScreenPart('pollPrompt', VotePrompt)
