// Somebody's text that answers a tap. It holds links, so it is no button: its row must have one for the keyboard.
import type { ReactNode, SyntheticEvent } from 'react'

interface Props {
  id?: string
  className: string
  onTap: () => void
  children: ReactNode
}

export function TappableText({ id, className, onTap, children }: Props) {
  // A drag that selects text ends in a click too.
  function onClick({ currentTarget }: SyntheticEvent) {
    const selection = getSelection()
    const isSelecting = selection && !selection.isCollapsed && currentTarget.contains(selection.anchorNode)
    if (!isSelecting) onTap()
  }
  return (
    // biome-ignore lint/a11y: a button of the row does the same for the keyboard and for screen readers
    <div id={id} className={className} dir="auto" onClick={onClick}>
      {children}
    </div>
  )
}
