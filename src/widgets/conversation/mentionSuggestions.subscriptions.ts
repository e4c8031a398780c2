// What the list of mention suggestions shows.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Uuid } from '../../model/schema'
import { replaceTerminators } from '../../model/text/mentions'
import type { Suggestion } from '../../state/mentionSuggestions'
import { findSelectedOrgState, type OrgState } from '../../state/org/orgState'
import { findNameToMention } from '../../state/org/people'

export interface Offer {
  /** Of the person or the timeline. */
  id: Uuid
  isPerson: boolean
  /** The text that takes the place of the typed word. */
  mention: string
}

export interface Offers {
  /** The word at the caret, with its "@" or "#". */
  typed: string
  /** Undefined while the search is on its way. */
  offers: Offer[] | undefined
  /** Whether there are more people than those, or more are on their way. */
  more: 'offered' | 'awaited' | undefined
}

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** Undefined while no mention is being typed. Nobody is offered their own name. */
    'mention-suggestions/suggestions': () => Offers | undefined
  }
}

function toOffer(org: OrgState, suggestion: Suggestion): Offer {
  if ('timeline_tag' in suggestion) {
    return { id: suggestion.id, isPerson: false, mention: replaceTerminators(suggestion.timeline_tag) }
  }
  // When two people share a name, the name can stand for only one of them. The other is written by id.
  const id = suggestion.user_id
  return { id, isPerson: true, mention: `@${findNameToMention(org, id) ?? id}` }
}

defineSubscriptions({
  'mention-suggestions/suggestions': ({ state }) => {
    const { prefix, searchString, suggestions, currentRequestId, limit = 0 } = state.mentionSuggestions
    const org = findSelectedOrgState(state)
    if (searchString === null || !org) return undefined
    const offers = suggestions?.map((one) => toOffer(org, one)).filter(({ id }) => id !== read('auth-user-id'))
    // Of the hashtags, only the first few are asked for: none shares its name with another.
    const mayHaveMore = prefix === '@' && !!suggestions?.length && suggestions.length >= limit
    const more = suggestions && currentRequestId ? 'awaited' : mayHaveMore ? 'offered' : undefined
    return { typed: prefix + searchString, offers, more }
  },
})
