// A control can go away by its own deed: "Archive", "Remove", an option of a poll. The focus would then be on nothing, and
// whoever uses the keyboard or a screen reader would start again at the top of the page. So the focus goes on.
import { isFromKeyboard } from './doubleTap'
import { isInView } from './listKeys'

const controlSelector = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, li[tabindex]'

/**
 * For a page or a step that comes by itself. In a frame, the person may be typing in the site around it. The focus would
 * take the keyboard away, and scroll that site to the frame.
 */
export function takeFocus(element: HTMLElement | null | undefined, options?: FocusOptions): void {
  if (window.parent === window || document.hasFocus()) element?.focus(options)
}

/**
 * The row that the control stood in, when it is still there. Otherwise what has taken its place, or stands before it.
 * "Withdraw" takes the place of "Make offer", and the next Enter is not to press it. There a status with a `tabindex`
 * comes first.
 */
function findSuccessor(place: Range): HTMLElement | undefined {
  const surroundings = place.startContainer as Element
  const outcome = surroundings.querySelector<HTMLElement>(':scope > [role="status"][tabindex]')
  if (outcome) return outcome
  const row = surroundings.closest('.list-group-item')
  const controls = [...document.querySelectorAll<HTMLElement>(controlSelector)]
  if (row) return controls.find((control) => row.contains(control))
  const isAfter = (control: Element) => place.comparePoint(control, 0) > 0
  const nearest = [controls.find(isAfter), controls.findLast((control) => !isAfter(control))]
  // A row can also go because its list was scrolled far away from it. The next key then goes on from the rows in view.
  if (nearest.some((control) => control?.closest('.window-list') && !isInView(control))) return undefined
  return nearest.find((control) => control && isInView(control))
}

export function watchLostFocus(): void {
  /** Around the focused control. When that is removed, the browser keeps the range where it was. */
  const place = new Range()
  let focused: Element | undefined
  let usesPointer = false

  addEventListener('focusin', ({ target }) => {
    focused = target as Element
    place.selectNode(focused)
  })
  function onClick(click: MouseEvent) {
    usesPointer = !isFromKeyboard(click)
  }
  addEventListener('click', onClick, true)

  function goOn() {
    const isGone = focused?.isConnected === false || focused?.matches('[disabled]')
    if (!isGone || ![focused, document.body].includes(document.activeElement ?? undefined)) return
    focused = undefined
    const successor = findSuccessor(place)
    // Whoever clicks on "Remove" may then press the space bar to scroll. That must not remove the next one.
    if (usesPointer && !successor?.matches('a')) return
    takeFocus(successor, { preventScroll: true, focusVisible: !usesPointer })
  }
  new MutationObserver(goOn).observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}
