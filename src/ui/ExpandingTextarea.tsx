// A text field that grows with its text. It is uncontrolled: whoever needs to change the text takes its `element`.
import { type KeyboardEvent, type RefObject, useLayoutEffect } from 'react'
import { isPlainReturn } from './fields/useTextInput'

interface Props {
  element: RefObject<HTMLTextAreaElement | null>
  id: string
  label: string
  placeholder: string
  readOnly?: boolean
  onChange: (text: string) => void
  /** Takes a plain Return, which otherwise begins a new line. */
  onReturn?: (() => void) | undefined
}

export function ExpandingTextarea({ element, label, onChange, onReturn, ...attributes }: Props) {
  useLayoutEffect(() => {
    if (element.current) fitHeight(element.current)
  })

  function onKeyDown(event: KeyboardEvent) {
    if (!isPlainReturn(event) || !onReturn) return
    event.preventDefault()
    if (!event.repeat) onReturn()
  }

  return (
    <textarea
      {...attributes}
      ref={element}
      className="form-control"
      rows={1}
      aria-label={label}
      onInput={(event) => onChange(event.currentTarget.value)}
      onKeyDown={onKeyDown}
    />
  )
}

/** For browsers that cannot size a field by its content themselves. */
function fitHeight(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
}
