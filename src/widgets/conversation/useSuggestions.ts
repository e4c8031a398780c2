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

/** Someone to mention, or the last row of the list, which shows more of them. */
type Choice = Offer | 'more'

export const listId = 'mention-suggestions'
export const getOptionId = (choice: Choice) => `atcompl_${choice === 'more' ? choice : choice.id}`

const steps: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }
/** Tab would lead to the Send button, and the space after the name would then send half a message. */
const choosingKeys = ['Enter', 'Tab']
const closingKeys = ['Escape', 'ArrowLeft', 'ArrowRight', 'Home', 'End']

const clear = () => dispatch('mention-suggestions/clear-suggestions')

export function useSuggestions({ field, scope }: SuggestionSource) {
  const search = useSubscription('mention-suggestions/suggestions')
  /** By place, so that the first of the next people takes over from the row that asked for them. */
  const [pickedPlace, setPickedPlace] = useState<number>()
  const active = findActive(search, pickedPlace)

  function onInput() {
    const found = field.current && findMentionAt(field.current.value, field.current.selectionStart)
    setPickedPlace(undefined)
    if (!found) return clear()
    const { prefix, text: searchString, range: sourceStringRange } = found
    dispatch('mention-suggestions/search-for-suggestions', { scope, prefix, searchString, sourceStringRange })
  }

  function choose(choice: Choice) {
    if (choice === 'more') {
      setPickedPlace(search?.offers?.length)
      dispatch('mention-suggestions/show-more')
      return
    }
    clear()
    if (field.current) replaceTypedWord(field.current, choice.mention)
  }

  function onKeyDown(event: KeyboardEvent) {
    // The list on screen can be a frame behind the keyboard. Enter must not take an offer for an earlier word.
    const current = read('mention-suggestions/suggestions')
    if (!current || isComposing(event)) return
    const [choices, choice, step] = [getChoices(current), findActive(current, pickedPlace), steps[event.key]]
    if (step && choices.length > 0) {
      const from = choice ? choices.indexOf(choice) : Math.min(0, -step)
      setPickedPlace((from + step + choices.length) % choices.length)
    } else if (choosingKeys.includes(event.key) && !event.shiftKey && choice) {
      if (!event.repeat) choose(choice)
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

function getChoices({ offers = [], more }: Offers): Choice[] {
  return more ? [...offers, 'more'] : offers
}

/** The first offer, until arrow keys pick another. A mention that is typed out in full leaves Enter to the text area. */
function findActive(search: Offers | undefined, pickedPlace: number | undefined): Choice | undefined {
  if (!search) return undefined
  const choices = getChoices(search)
  if (pickedPlace !== undefined) return choices[Math.min(pickedPlace, choices.length - 1)]
  const isTypedOut = search.offers?.some(({ mention }) => mention === search.typed)
  return isTypedOut ? undefined : choices[0]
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
