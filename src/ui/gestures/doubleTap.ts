// The first tap of a double tap can change the screen, and the second then lands on a control that nobody aimed at.
import type { MouseEvent } from 'react'

export function isSecondTap({ detail }: { detail: number }): boolean {
  return detail > 1
}

/** For `onClickCapture`: nothing inside the element hears the second tap. */
export function ignoreSecondTap(event: MouseEvent): void {
  if (!isSecondTap(event)) return
  event.preventDefault()
  event.stopPropagation()
}
