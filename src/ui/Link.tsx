// A control that looks like a link and acts within the app. Organisations' style sheets expect it to be an `a`.
import type { AnchorHTMLAttributes, MouseEvent } from 'react'

interface Props extends Omit<AnchorHTMLAttributes<HTMLAnchorElement>, 'href' | 'onClick'> {
  /** Changes when the control turns into another, as "Mute" into "Unmute". A double tap then presses only the first. */
  name?: string
  /** What it asked for is on its way, so it ignores taps. */
  isBusy?: boolean | undefined
  onTap: () => void
}

export function Link({ isBusy, onTap, ...attributes }: Props) {
  function onClick(event: MouseEvent) {
    event.preventDefault()
    event.stopPropagation()
    if (!isBusy) onTap()
  }
  return <a {...attributes} {...{ href: '#', onClick }} aria-busy={isBusy} />
}
