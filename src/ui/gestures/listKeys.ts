// Makes each list one stop for the Tab key. Inside it, Up and Down move from row to row, Left and Right through the
// links and buttons of a row, and Enter on a row that takes the focus itself opens the row's menu.

const controlSelector = 'a[href], button:enabled, input[type="checkbox"], video[controls], iframe, li[tabindex]'

/** The control of a list that had the focus when Tab was last pressed. */
let left: Element | undefined

const findControls = (list: Element) => [...list.querySelectorAll<HTMLElement>(controlSelector)]

/** A link above the rows counts as a row of its own. */
const getRow = (control: Element) => control.closest('.list-group-item') ?? control

function isInView(control: Element): boolean {
  const { top, bottom } = control.getBoundingClientRect()
  const view = (control.closest('section') ?? document.body).getBoundingClientRect()
  return top < view.bottom && bottom > view.top
}

/** Nothing has to scroll: it is the first row in view for whoever comes from above, and the last from below. */
function findStop(controls: HTMLElement[], isBackward: boolean): HTMLElement | undefined {
  const inView = controls.filter(isInView)
  const nearest = inView.at(isBackward ? -1 : 0)
  return (
    inView.find((control) => control === left) ??
    inView.find((control) => getRow(control) === getRow(nearest ?? control))
  )
}

/** The browser moves the focus right after this. When the focus is in a list, it then leaves the list at once. */
function keepOneStop(isBackward: boolean): void {
  for (const list of document.querySelectorAll('.list-group')) {
    const controls = findControls(list)
    const focused = controls.find((control) => control === document.activeElement)
    if (focused) left = focused
    const stop = focused ?? findStop(controls, isBackward)
    for (const control of controls) control.tabIndex = control === stop ? 0 : -1
  }
}

function findNext(key: string, from: HTMLElement): HTMLElement | undefined {
  const controls = findControls(from.closest('.list-group') ?? from)
  const rows = controls.filter((control, index) => getRow(control) !== getRow(controls[index - 1] ?? document.body))
  const stops = controls.filter((control) => getRow(control) === getRow(from))
  const [row, stop] = [rows.indexOf(stops[0] ?? from), stops.indexOf(from)]
  if (stop === -1) return undefined
  if (key === 'ArrowUp') return rows[row - 1]
  if (key === 'ArrowDown') return rows[row + 1]
  if (key === 'ArrowLeft') return stops.at(stop - 1)
  return key === 'ArrowRight' ? (stops[stop + 1] ?? stops[0]) : undefined
}

export function watchListKeys(): void {
  addEventListener('keydown', (event) => {
    const { key, target, altKey, ctrlKey, metaKey } = event
    if (key === 'Tab') keepOneStop(event.shiftKey)
    if (!(target instanceof HTMLElement) || altKey || ctrlKey || metaKey) return
    const next = findNext(key, target)
    if (next) {
      next.focus({ preventScroll: true })
      // Scrolling to the edge of what is drawn makes the list draw, or fetch, the rows beyond it.
      for (const element of [getRow(next), next]) element.scrollIntoView({ block: 'nearest' })
    } else if (target.matches('li') && (key === 'Enter' || key === ' ')) {
      target.querySelector<HTMLElement>(':scope > [aria-haspopup]')?.click()
    } else return
    event.preventDefault()
  })
}
