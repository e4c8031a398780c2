// Lies over the page and holds the keyboard's focus until it is dismissed: by Escape, or by a tap beside its content.
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { classNames } from './classNames'
import { takeFocus } from './gestures/lostFocus'
import './overlay.css'

interface Props {
  className: string
  label: string
  onDismiss: () => void
  children: ReactNode
}

export function Overlay({ className, label, onDismiss, children }: Props) {
  const ref = useRef<HTMLDialogElement>(null)

  // Checked at every render, because a choice that left the overlay may have filled it with new choices.
  useLayoutEffect(() => {
    const dialog = ref.current
    if (!dialog || dialog.open) return
    // A question can come by itself. An inert dialog opens without the focus, which may be in the site around a frame.
    dialog.inert = true
    dialog.showModal()
    dialog.inert = false
    takeFocus(dialog)
  })

  useLayoutEffect(() => {
    const dialog = ref.current
    // Closing gives the focus back to the control that had it before. Merely removing the element would not.
    return () => dialog?.close()
  }, [])

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser turns Escape into the cancel event
    <dialog
      ref={ref}
      className={classNames('overlay', className)}
      aria-label={label}
      tabIndex={-1}
      onCancel={onDismiss}
      onClick={(event) => event.target === event.currentTarget && onDismiss()}
    >
      {children}
    </dialog>
  )
}

/**
 * Nothing under an open overlay can take the focus, and the overlay is only removed a frame after a choice is made.
 * Call this before dispatching a choice, so that the choice can move the focus into the page.
 */
export function leaveOverlay(): void {
  document.activeElement?.closest('dialog')?.close()
}
