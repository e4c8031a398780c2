// The first tap of a double tap can change the screen, and the second then lands on a control that nobody aimed at.

export function isSecondTap({ detail }: { detail: number }): boolean {
  return detail > 1
}

/** For a capturing click listener: nothing inside the element hears the second tap. */
export function ignoreSecondTap(event: Pick<MouseEvent, 'detail' | 'preventDefault' | 'stopPropagation'>): void {
  if (!isSecondTap(event)) return
  event.preventDefault()
  event.stopPropagation()
}
