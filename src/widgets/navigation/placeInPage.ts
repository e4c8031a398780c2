// Where a person is in a page: how far it is scrolled, and which control has the focus.
import { read } from '../../core/subscriptions'
import type { ViewEntry } from '../../state/viewStack'
import { takeFocus } from '../../ui/gestures/lostFocus'

type PlaceInPage = Pick<ViewEntry, 'markerData' | 'openedFrom'>

/** The bar of links from which the page was left. The next page has it too, and the person goes on there. */
let leftBar: string | null | undefined

export const findFrame = () => document.getElementById('page')
const findScroller = (page: Element) => page.querySelector(':scope > section')

/** Measured from the list, because the page itself may be sliding in or out. */
const getTop = (page: Element, control: Element) =>
  control.getBoundingClientRect().top - (findScroller(page) ?? page).getBoundingClientRect().top

const findRow = (element: Element | null) => element?.closest<HTMLElement>('[data-id]')

/**
 * Those of a row, or those of a page that are in no row: while the page is covered, its rows may change. A row that can
 * take the focus itself, as a message can, counts as its own first control. A menu that has just led to another page is
 * still there when this page is left, and gone when the person comes back.
 */
function getControls(within: Element): HTMLElement[] {
  const candidates = [within, ...within.querySelectorAll('*')] as HTMLElement[]
  return candidates.filter(
    (element) =>
      element.matches('a[href], button, input, video, iframe, [tabindex]') &&
      !element.closest('dialog') &&
      findRow(element) === findRow(within),
  )
}

export function measurePlace(page: Element): PlaceInPage {
  const focused = document.activeElement as HTMLElement | null
  leftBar = focused?.closest('nav')?.getAttribute('aria-label')
  const row = findRow(focused)
  const position = focused ? getControls(row ?? page).indexOf(focused) : -1
  return {
    markerData: findScroller(page)?.scrollTop,
    openedFrom:
      focused && position !== -1 ? { rowId: row?.dataset.id, position, top: getTop(page, focused) } : undefined,
  }
}

/** The page was left from that row. A long list draws it from the start, because the person comes back to it. */
export function isOpener(rowId: unknown): boolean {
  return typeof rowId === 'string' && read('top-view')?.openedFrom?.rowId === rowId
}

function findOpener(page: Element, { openedFrom }: PlaceInPage): HTMLElement | undefined {
  if (!openedFrom) return undefined
  const { rowId, position } = openedFrom
  const within = rowId === undefined ? page : page.querySelector(`[data-id="${CSS.escape(rowId)}"]`)
  return within ? getControls(within)[position] : undefined
}

/** Puts the person where they were before, or else on the heading. A page that took the focus itself keeps it. */
export function enterPage(place: PlaceInPage = {}): void {
  const page = findFrame()
  if (!page) return
  const scroller = findScroller(page)
  const opener = findOpener(page, place)
  // A window list scrolls to its own place.
  if (scroller && !scroller.matches('.window-list')) {
    scroller.scrollTop = place.markerData ?? 0
    // The rows above may have another height than before, because a long list does not draw them all again.
    if (opener && place.openedFrom?.rowId) scroller.scrollTop += getTop(page, opener) - place.openedFrom.top
  }
  if (page.contains(document.activeElement)) return
  const chosen = page.querySelector<HTMLElement>(`nav[aria-label="${leftBar}"] [aria-current="page"]`)
  takeFocus(opener ?? chosen ?? page.querySelector('h1'), { preventScroll: true })
}
