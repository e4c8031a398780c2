// One tap, one deed. The first half of a double tap may bring a page or a menu, or let a row move up. The second half
// would then land on a control that nobody aimed at, so it counts only when it can still mean the first one's control.
// A button that stays but turns into another, such as "Edit" into "Update", has to change its `name`.
import { flushSync } from 'react-dom'
import { showFrame } from '../../core/subscriptions'

const doubleTapMs = 400
const fingerWidthPx = 40

/** The last press that was a tap of its own, and the control that it hit. */
let first: { press: MouseEvent; control: Element; name: string | null } | undefined
let isFinger = false
let isRepeat = false

const getControl = (hit: Element) => hit.closest('a, button, label') ?? hit
const getName = (control: Element) => control.getAttribute('name')

/** Firefox counts Enter on a link as one click, like the mouse's. No pointer belongs to it, though. */
export const isFromKeyboard = ({ detail, pointerId }: MouseEvent & { pointerId?: number }) =>
  detail === 0 || pointerId === -1

function repeatsFirst(press: MouseEvent): boolean {
  if (!first) return false
  const isQuick = press.timeStamp - first.press.timeStamp < doubleTapMs
  // Phones do not agree on a finger's count: some never count, others count taps that lie far apart.
  if (isFinger) return isQuick && Math.hypot(press.x - first.press.x, press.y - first.press.y) < fingerWidthPx
  // A mouse's count keeps rising while somebody clicks on at a steady pace. Those clicks are meant.
  return press.detail === 2 || (press.detail > 2 && isQuick)
}

/**
 * Whether a press or click is the second half of a double tap that now hits another control than the first half did.
 * Clicks made with the keyboard are none. A finger that slips off the first control is no stray either, as long as that
 * control still lies where it was first hit.
 */
function isStray(event: MouseEvent): boolean {
  if (!first || !isRepeat || isFromKeyboard(event)) return false
  const { press, control, name } = first
  // A form is sent once, even when its answer is back before the second half. A link that leads out of the app has a
  // `rel`, and opens one window.
  if (control.matches('[type="submit"], [rel]') || getName(control) !== name || !control.isConnected) return true
  const hits = [event.target as Element, document.elementFromPoint(press.x, press.y)]
  return !hits.some((hit) => hit && getControl(hit) === control)
}

export function watchTaps(): void {
  function onPointerDown({ pointerType }: PointerEvent) {
    isFinger = pointerType !== 'mouse'
  }
  // A finger's tap brings this event too, just before its click.
  function onMouseDown(press: MouseEvent) {
    isRepeat = repeatsFirst(press)
    if (!isRepeat) {
      const control = getControl(press.target as Element)
      first = { press, control, name: getName(control) }
      return
    }
    // On a slow device, what the first tap has changed may not be drawn yet.
    flushSync(showFrame)
    // Otherwise a text field would take the focus.
    if (isStray(press)) press.preventDefault()
  }
  function onClick(click: MouseEvent) {
    if (!isStray(click)) return
    click.preventDefault()
    click.stopPropagation()
  }
  function onKeyDown(event: KeyboardEvent) {
    first = undefined
    // When a button goes away, the focus goes on. A key held a little long would press one button after the other.
    const isHeld = event.repeat && event.key === 'Enter'
    if (isHeld && event.target instanceof Element && event.target.matches('a, button')) event.preventDefault()
  }
  addEventListener('pointerdown', onPointerDown, true)
  addEventListener('mousedown', onMouseDown, true)
  addEventListener('click', onClick, true)
  addEventListener('keydown', onKeyDown, true)
}
