// What all text fields share. They are uncontrolled: they get their text once, and a new `key` gives them another.
import { type FormEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { removeInvisible } from '../../model/people/addresses'

export interface TextInputProps<Element> {
  initialValue?: string | null | undefined
  autoFocus?: boolean
  /** For whoever needs to read or set the text, the caret or the focus. */
  element?: RefObject<Element | null>
  onChange?: (text: string) => void
  /** Takes a plain Return. */
  onReturn?: (() => void) | undefined
}

/**
 * While a Japanese or Chinese word is being composed, keys belong to the list of its spellings, and Return only confirms
 * the word. For that last key Safari has nothing but the key code.
 */
export function isComposing(event: globalThis.KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229
}

export function isPlainReturn(event: KeyboardEvent): boolean {
  const hasModifier = event.shiftKey || event.altKey || event.ctrlKey || event.metaKey
  return event.key === 'Enter' && !hasModifier && !isComposing(event.nativeEvent)
}

/** Gives the attributes of the `input` or `textarea`; props that are none of its business pass through. */
export function useTextInput<Element extends HTMLInputElement | HTMLTextAreaElement, Rest>({
  initialValue,
  autoFocus,
  element,
  onChange,
  onReturn,
  ...rest
}: TextInputProps<Element> & Rest) {
  const ownRef = useRef<Element>(null)
  const ref = element ?? ownRef
  const [defaultValue] = useState(initialValue ?? '')

  useLayoutEffect(() => {
    const field = ref.current
    if (!autoFocus || !field) return
    field.focus()
    // Most people go on writing. Fields for addresses and numbers have no caret that can be set.
    if (field.selectionStart !== null) field.setSelectionRange(field.value.length, field.value.length)
  }, [autoFocus, ref])

  function onKeyDown(event: KeyboardEvent<Element>) {
    // Return in a field of one line never submits the form around it by itself.
    if (!isPlainReturn(event) || (!onReturn && event.currentTarget instanceof HTMLTextAreaElement)) return
    event.preventDefault()
    if (!event.repeat) onReturn?.()
  }

  function onInput({ currentTarget: field }: FormEvent<Element>) {
    const text = /email|tel/.test(field.type) ? removeInvisible(field.value) : field.value
    if (text !== field.value) field.value = text
    onChange?.(text)
  }

  return { dir: 'auto', ...rest, ref, defaultValue, onInput, onKeyDown }
}
