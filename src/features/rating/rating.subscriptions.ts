// Whether the rating prompt is due, and what it shows.
import { provideInput } from '../../core/events'
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isRatingDue } from '../../model/people/rating'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/events' {
  interface Inputs {
    readonly isAskingForRating: boolean
  }
}

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** Follows the records and not the clock, so that midnight does not interrupt anybody. */
    'nps-prompt/should-prompt-user-for-nps?': () => boolean
    'nps-prompt/nps-prompt-text': () => string
    'nps-prompt/selected-score': () => number | null
  }
}

defineSubscriptions({
  'nps-prompt/should-prompt-user-for-nps?': () => {
    const [org, profile] = [read('selected-org'), read('auth-org-user-profile')]
    return !!org && !!profile && isRatingDue(org, profile, new Date())
  },
  'nps-prompt/nps-prompt-text': () =>
    read('selected-org')?.config?.['nps-prompt']?.trim() ||
    'How likely are you to recommend Tolvar to a friend or colleague in a similar role?',
  'nps-prompt/selected-score': () => readOrg('npsPrompt')?.selectedScore ?? null,
})

provideInput('isAskingForRating', () => read('nps-prompt/should-prompt-user-for-nps?'))
