// A person's text of any length that has no links or mentions, drawn so that it cannot hold the browser up.
import { createElement, Fragment, type ReactNode } from 'react'
import { capMarks, hasTooManyTurns, previewLength } from '../../model/text/display'

export function PlainText({ text = '' }: { text: string | undefined }) {
  return limitTurns(text, cutLongWords(capMarks(text)))
}

export function limitTurns(text: string, drawn: ReactNode): ReactNode {
  return hasTooManyTurns(text) ? <bdo dir="ltr">{drawn}</bdo> : drawn
}

/**
 * In some scripts the browser takes quadratic time to wrap an endless word, so it is offered places to break. A preview
 * gets none: it is short enough, and the browser would break there even in a line that must not wrap.
 */
export function cutLongWords(text: string, key?: number): ReactNode {
  const parts = text.length > previewLength ? text.split(/(\S{200})/u) : [text]
  if (parts.length === 1) return text
  const cut = parts.flatMap((part, index) => (index % 2 === 1 ? [part, createElement('wbr', { key: index })] : [part]))
  return createElement(Fragment, { key }, ...cut)
}
