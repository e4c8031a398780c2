// The first tap of a double tap can change the screen, and the second then lands on a control that nobody aimed at.

const doubleTapMs = 400
const fingerWidthPx = 40

/** The last press that was a tap of its own. */
let first: MouseEvent | undefined
let isFinger = false
let isRepeat = false

function repeatsFirst(press: MouseEvent): boolean {
  if (!first) return false
  const isQuick = press.timeStamp - first.timeStamp < doubleTapMs
  // Phones do not agree on a finger's count: some never count, others count taps that lie far apart.
  if (isFinger) return isQuick && Math.hypot(press.x - first.x, press.y - first.y) < fingerWidthPx
  // A mouse's count keeps rising while somebody clicks on at a steady pace. Those clicks are meant.
  return press.detail === 2 || (press.detail > 2 && isQuick)
}

export function watchTaps(): void {
  function onPointerDown({ pointerType }: PointerEvent) {
    isFinger = pointerType !== 'mouse'
    isRepeat = false
  }
  // A finger's tap brings this event too, just before its click.
  function onMouseDown(press: MouseEvent) {
    isRepeat = repeatsFirst(press)
    if (!isRepeat) first = press
  }
  function onKeyDown() {
    first = undefined
  }
  addEventListener('pointerdown', onPointerDown, true)
  addEventListener('mousedown', onMouseDown, true)
  addEventListener('keydown', onKeyDown, true)
}

/** Never true of a click made with the keyboard, or of one that follows typing. */
export function isSecondTap({ detail }: { detail: number }): boolean {
  return isRepeat && detail > 0
}

/** For a capturing click listener: nothing inside the element hears the second tap. */
export function ignoreSecondTap(event: Pick<MouseEvent, 'detail' | 'preventDefault' | 'stopPropagation'>): void {
  if (!isSecondTap(event)) return
  event.preventDefault()
  event.stopPropagation()
}
