// Makes each list one stop for the Tab key. Inside it, Up and Down move from row to row, Left and Right from
// one link or button to the next, and Enter on a row that takes the focus itself opens the row's menu.

const listSelector = '.list-group, .apps-grid, .scrolls-horizontally'
const controlSelector = 'a[href], button:enabled, input[type="checkbox"], video[controls], iframe, li[tabindex]'

/** The control of a list that was the last to get a key. */
let visited: Element | undefined

const findControls = (list: Element) => [...list.querySelectorAll<HTMLElement>(controlSelector)]

/** A link above the rows counts as a row of its own. */
const getRow = (control: Element) => control.closest('.list-group-item') ?? control

export function isInView(control: Element): boolean {
  const { top, bottom } = control.getBoundingClientRect()
  const view = (control.closest('section') ?? document.body).getBoundingClientRect()
  return top < view.bottom && bottom > view.top
}

/** Always a row in view, so that nothing has to scroll: the first for whoever comes from above, the last from below. */
function findStop(controls: HTMLElement[], isBackward: boolean): HTMLElement | undefined {
  const inView = controls.filter(isInView)
  const nearest = inView.at(isBackward ? -1 : 0)
  return (
    inView.find((control) => control === visited) ??
    inView.find((control) => getRow(control) === getRow(nearest ?? control))
  )
}

/** Firefox also stops at whatever scrolls. The browser moves the focus before the timer runs. */
function passOver(area: Element | null): void {
  area?.setAttribute('tabindex', '-1')
  setTimeout(() => area?.removeAttribute('tabindex'))
}

/** The browser moves the focus right after this. When the focus is in a list, it then leaves the list at once. */
function keepOneStop(isBackward: boolean): void {
  for (const list of document.querySelectorAll(listSelector)) {
    const controls = findControls(list)
    const focused = controls.find((control) => control === document.activeElement)
    const stop = focused ?? findStop(controls, isBackward)
    for (const control of controls) control.tabIndex = control === stop ? 0 : -1
    if (stop) for (const area of [list, list.closest('section:not([tabindex])')]) passOver(area)
  }
}

const steps: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1, ArrowLeft: -1, ArrowRight: 1 }

function findNext(key: string, from: HTMLElement): HTMLElement | undefined {
  const step = steps[key]
  const controls = findControls(from.closest(listSelector) ?? from)
  if (!step || !controls.includes(from)) return undefined
  if (key === 'ArrowLeft' || key === 'ArrowRight') return controls[controls.indexOf(from) + step]
  const rows = [...new Set(controls.map(getRow))]
  const next = rows[rows.indexOf(getRow(from)) + step]
  return controls.find((control) => getRow(control) === next)
}

export function watchListKeys(): void {
  addEventListener('keydown', (event) => {
    const { key, altKey, ctrlKey, metaKey } = event
    // Home and Page Down can scroll a long list so far that it takes the focused row out of the page. The next key goes on
    // from the rows in view, but does not open one that nobody chose. A row that went with its whole page stays in its list.
    const list = document.querySelector('.window-list')
    const isRowGone = visited?.isConnected === false && !visited.closest('.window-list')
    if (list && isRowGone && event.target === document.body && key !== 'Enter' && key !== ' ') {
      findStop(findControls(list), false)?.focus()
    }
    const target = document.activeElement
    if (target?.closest(listSelector)) visited = target
    if (key === 'Tab') keepOneStop(event.shiftKey)
    if (!(target instanceof HTMLElement) || altKey || ctrlKey || metaKey) return
    const next = findNext(key, target)
    if (next) {
      // Safari would hide the focus from whoever last used the mouse.
      next.focus({ preventScroll: true, focusVisible: true })
      // Scrolling to the edge of what is drawn makes the list draw, or fetch, the rows beyond it.
      for (const element of [getRow(next), next]) element.scrollIntoView({ block: 'nearest' })
    } else if (target.matches('li') && (key === 'Enter' || key === ' ')) {
      target.querySelector<HTMLElement>('[aria-haspopup]')?.click()
    } else return
    event.preventDefault()
  })
}
