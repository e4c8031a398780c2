// Tells when a row of a window list has been in view for long enough to count as seen.
import { threshold } from '../../ui/seenPart'

const dwellMs = 2000
const leastShare = 0.5

/**
 * At least half of the row can be seen. A row that is taller than the list must fill half of the list instead. The
 * browser leaves out what the list hides, and in a frame what the site around it hides.
 */
function showsEnough({ intersectionRect, boundingClientRect }: IntersectionObserverEntry, list: Element): boolean {
  return intersectionRect.height >= leastShare * Math.min(boundingClientRect.height, list.clientHeight)
}

/** Gives the function that ends the watch. Where the browser cannot tell what is in view, no row is ever seen. */
export function watchDwell(row: Element, onSeen: () => void): (() => void) | undefined {
  const list = row.closest('.window-list')
  if (!list || typeof IntersectionObserver === 'undefined') return undefined
  let isInView = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function wait() {
    timer = setTimeout(check, dwellMs)
  }

  function endWait() {
    clearTimeout(timer)
    timer = undefined
  }

  function check() {
    endWait()
    // A tab in the background gets no reports.
    if (document.hidden) wait()
    else if (isInView) onSeen()
  }

  const observer = new IntersectionObserver(
    (reports) => {
      const report = reports.at(-1)
      isInView = !!report?.isIntersecting && showsEnough(report, list)
      if (!report?.isIntersecting) endWait()
      else if (isInView && !timer) wait()
    },
    { threshold },
  )
  observer.observe(row)
  return () => {
    observer.disconnect()
    endWait()
  }
}
