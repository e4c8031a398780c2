// Ties the mention suggestions to a text area: typing searches, arrow keys move, Enter and Tab take an offer.
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { findMentionAt, insertMention } from '../../model/text/mentions'
import type { MentionSearch } from '../../state/mentionSuggestions'
import { isComposing } from '../../ui/fields/useTextInput'
import type { Offer, Offers } from './mentionSuggestions.subscriptions'

export interface SuggestionSource {
  field: RefObject<HTMLTextAreaElement | null>
  /** Whom "@" finds: the participants of a conversation, or everybody in an org. */
  scope: MentionSearch['scope']
}

export const listId = 'mention-suggestions'
export const getOptionId = ({ id }: Offer) => `atcompl_${id}`

const steps: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }
/** Tab would lead to the Send button, and the space after the name would then send half a message. */
const choosingKeys = ['Enter', 'Tab']
const closingKeys = ['Escape', 'ArrowLeft', 'ArrowRight', 'Home', 'End']

const clear = () => dispatch('mention-suggestions/clear-suggestions')

export function useSuggestions({ field, scope }: SuggestionSource) {
  const search = useSubscription('mention-suggestions/suggestions')
  const [pickedId, setPickedId] = useState<string>()
  const active = findActive(search, pickedId)

  function onInput() {
    const found = field.current && findMentionAt(field.current.value, field.current.selectionStart)
    setPickedId(undefined)
    if (!found) return clear()
    const { prefix, text: searchString, range: sourceStringRange } = found
    dispatch('mention-suggestions/search-for-suggestions', { scope, prefix, searchString, sourceStringRange })
  }

  function choose({ mention }: Offer) {
    clear()
    if (field.current) replaceTypedWord(field.current, mention)
  }

  function onKeyDown(event: KeyboardEvent) {
    // The list on screen can be a frame behind the keyboard. Enter must not take an offer for an earlier word.
    const current = read('mention-suggestions/suggestions')
    if (!current || isComposing(event)) return
    const [offers = [], offer, step] = [current.offers, findActive(current, pickedId), steps[event.key]]
    if (step && offers.length > 0) {
      const from = offer ? offers.indexOf(offer) : Math.min(0, -step)
      setPickedId(offers.at((from + step) % offers.length)?.id)
    } else if (choosingKeys.includes(event.key) && !event.shiftKey && offer) {
      choose(offer)
    } else {
      if (closingKeys.includes(event.key)) clear()
      return
    }
    event.preventDefault()
    event.stopPropagation()
  }

  const latest = useRef({ onInput, onKeyDown })
  latest.current = { onInput, onKeyDown }

  useEffect(() => {
    const listening = new AbortController()
    // Capturing lets these listeners run first, so that the Enter which takes an offer does not also send the text.
    const options = { signal: listening.signal, capture: true }
    field.current?.addEventListener('input', () => latest.current.onInput(), options)
    field.current?.addEventListener('keydown', (event) => latest.current.onKeyDown(event), options)
    field.current?.addEventListener('click', clear, options)
    field.current?.addEventListener('blur', clear, options)
    return () => {
      listening.abort()
      clear()
    }
  }, [field])

  // The focus stays in the text area. These attributes tell a screen reader which offer Enter would take.
  useLayoutEffect(() => {
    if (!active) return undefined
    const element = field.current
    element?.setAttribute('aria-controls', listId)
    element?.setAttribute('aria-activedescendant', getOptionId(active))
    return () => {
      element?.removeAttribute('aria-controls')
      element?.removeAttribute('aria-activedescendant')
    }
  }, [field, active])

  return { search, active, choose }
}

/** The first offer, until arrow keys pick another. A mention that is typed out in full leaves Enter to the text area. */
function findActive(search: Offers | undefined, pickedId: string | undefined): Offer | undefined {
  const offers = search?.offers ?? []
  const isTypedOut = offers.some(({ mention }) => mention === search?.typed)
  return offers.find(({ id }) => id === pickedId) ?? (isTypedOut ? undefined : offers[0])
}

function replaceTypedWord(field: HTMLTextAreaElement, mention: string): void {
  const typed = findMentionAt(field.value, field.selectionStart)
  if (!typed) return
  const { text, caret } = insertMention(field.value, mention, typed.range)
  field.value = text
  field.setSelectionRange(caret, caret)
  field.focus()
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
