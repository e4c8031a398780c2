// Tells when a row of a window list has been in view for long enough to count as seen.

const dwellMs = 2000
const leastShare = 0.5

/** The browser reports whenever the visible share of the row passes one of these. */
const threshold = [0.1, 0.2, 0.4, 0.5, 0.75]

type Box = Pick<DOMRect, 'top' | 'bottom'>

/** At least half of the row shows. A row that is taller than the list must fill half of the list instead. */
function showsEnough(row: Box, list: Box): boolean {
  const visible = Math.min(row.bottom, list.bottom) - Math.max(row.top, list.top)
  return visible > 0 && visible >= leastShare * Math.min(row.bottom - row.top, list.bottom - list.top)
}

/** Gives the function that ends the watch. Where the browser cannot tell what is in view, no row is ever seen. */
export function watchDwell(row: Element, onSeen: () => void): (() => void) | undefined {
  const list = row.closest('.window-list')
  if (!list || typeof IntersectionObserver === 'undefined') return undefined
  const isInView = () => showsEnough(row.getBoundingClientRect(), list.getBoundingClientRect())
  let timer: ReturnType<typeof setTimeout> | undefined

  function endWait() {
    clearTimeout(timer)
    timer = undefined
  }

  function check() {
    endWait()
    if (isInView()) onSeen()
  }

  const observer = new IntersectionObserver(
    (reports) => {
      if (!reports.at(-1)?.isIntersecting) endWait()
      else if (isInView()) timer ??= setTimeout(check, dwellMs)
    },
    { root: list, threshold },
  )
  observer.observe(row)
  return () => {
    observer.disconnect()
    endWait()
  }
}
