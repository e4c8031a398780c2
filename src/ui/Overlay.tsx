// Lies over the page and holds the keyboard's focus until it is dismissed: by Escape, or by a tap beside its content.
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'

interface Props {
  className: string
  label: string
  onDismiss: () => void
  children: ReactNode
}

export function Overlay({ className, label, onDismiss, children }: Props) {
  const ref = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const [overlay, opener] = [ref.current, document.activeElement]
    overlay?.focus()
    return () => {
      // Unless what was chosen has put the focus somewhere itself.
      const isStillOurs = overlay?.contains(document.activeElement) || document.activeElement === document.body
      if (isStillOurs && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [])

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') onDismiss()
    if (event.key !== 'Tab') return
    event.preventDefault()
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('a[href], button:enabled')]
    const index = stops.indexOf(event.target as HTMLElement)
    stops.at(event.shiftKey ? Math.max(index, 0) - 1 : (index + 1) % stops.length)?.focus()
  }

  return (
    <div
      ref={ref}
      className={className}
      role="dialog"
      aria-modal
      aria-label={label}
      tabIndex={-1}
      onKeyDown={onKeyDown}
      onClick={(event) => event.target === event.currentTarget && onDismiss()}
    >
      {children}
    </div>
  )
}
