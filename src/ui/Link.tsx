// A control that looks like a link and acts within the app. Organisations' style sheets expect it to be an `a`.
import type { AnchorHTMLAttributes, MouseEvent } from 'react'

interface Props extends Omit<AnchorHTMLAttributes<HTMLAnchorElement>, 'href' | 'onClick'> {
  /** Another one tells a double tap that the control has turned into another: "Mute" into "Unmute". */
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
