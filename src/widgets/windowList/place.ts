// Keeps the reader's place while rows come and go. Browsers don't: Chromium not at offset 0, Safari not at all.

interface Landmark {
  row: Element
  next: Element | null
  /** The row's lower edge within the content. The upper edge moves when an older row takes over the author's name. */
  bottom: number
}

export interface Place {
  scrollTop: number
  /** How many drawn rows lie above the view. */
  rowsAbove: number
  /** The rows in view. */
  landmarks: Landmark[]
}

/** The elements of the shown entries, in order. */
export function getRows(container: Element): NodeListOf<Element> {
  return container.querySelectorAll('.list-section > ul > li')
}

/** Where the content's top is on the screen; a row's distance from it does not depend on scrolling. */
export function getContentTop(container: Element): number {
  return container.getBoundingClientRect().top - container.scrollTop
}

export function rememberPlace(container: Element): Place {
  const { scrollTop, clientHeight } = container
  const rows = getRows(container)
  const contentTop = getContentTop(container)
  const getBottom = (index: number) => rows.item(index).getBoundingClientRect().bottom - contentTop

  let [firstVisible, beyond] = [0, rows.length]
  while (firstVisible < beyond) {
    const middle = (firstVisible + beyond) >> 1
    if (getBottom(middle) > scrollTop) beyond = middle
    else firstVisible = middle + 1
  }

  const landmarks: Landmark[] = []
  for (let index = firstVisible; index < rows.length; index++) {
    const [row, bottom] = [rows.item(index), getBottom(index)]
    landmarks.push({ row, next: row.nextElementSibling, bottom })
    if (bottom >= scrollTop + clientHeight) break
  }
  return { scrollTop, rowsAbove: firstVisible, landmarks }
}

/** False when all that was on screen is gone. */
export function restorePlace(container: Element, { scrollTop, landmarks }: Place): boolean {
  const remaining = landmarks.filter(({ row }) => row.isConnected)
  // A row with a new neighbour may itself have moved, like a conversation that jumps to the top.
  const landmark = remaining.find(({ row, next }) => row.nextElementSibling === next) ?? remaining[0]
  if (!landmark) return landmarks.length === 0
  const shift = landmark.row.getBoundingClientRect().bottom - getContentTop(container) - landmark.bottom
  // Setting the offset ends a flick on phones, so it is left alone unless something moved.
  if (Math.abs(shift) >= 0.5) container.scrollTop = scrollTop + shift
  return true
}
