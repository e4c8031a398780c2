// The first tap of a double tap can change the screen, and the second then lands on a control that nobody aimed at.

export function isSecondTap({ detail }: { detail: number }): boolean {
  return detail > 1
}
