// A control that looks like a link and acts within the app. Organisations' style sheets expect it to be an `a`.
import type { AnchorHTMLAttributes, MouseEvent } from 'react'

interface Props extends Omit<AnchorHTMLAttributes<HTMLAnchorElement>, 'href' | 'onClick'> {
  onTap: () => void
}

export function Link({ onTap, ...attributes }: Props) {
  function onClick(event: MouseEvent) {
    event.preventDefault()
    event.stopPropagation()
    onTap()
  }
  return <a {...attributes} {...{ href: '#', onClick }} />
}
