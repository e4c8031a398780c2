// Which part of the page can be seen. Another tab can cover the page, and another site can scroll the app's frame away,
// fold it up, or show a piece of it.

/** In pixels below the top of the page. */
type Part = Pick<DOMRect, 'top' | 'bottom'>

const nothing: Part = { top: 0, bottom: 0 }
const everything: Part = { top: 0, bottom: Number.POSITIVE_INFINITY }

/** An observer with this option reports whenever a twentieth more or less can be seen. */
export const threshold = Array.from({ length: 21 }, (_, i) => i / 20)

const lookEveryMs = 1000

let partInFrame = everything

export const getSeenPart = () => (globalThis.document?.hidden ? nothing : partInFrame)

/**
 * While a site scrolls past a frame that is taller than the window, the same share of the frame can be seen, and the
 * observer reports nothing. But it reports whenever it begins, so it begins again every second.
 */
function watchFrame(onChange: () => void): () => void {
  const observer = new IntersectionObserver(
    (reports) => {
      const part = reports.at(-1)?.intersectionRect
      if (!part || (part.top === partInFrame.top && part.bottom === partInFrame.bottom)) return
      partInFrame = part
      onChange()
    },
    { threshold },
  )
  function look() {
    observer.disconnect()
    observer.observe(document.documentElement)
  }
  look()
  const timer = setInterval(look, lookEveryMs)
  return () => {
    clearInterval(timer)
    observer.disconnect()
  }
}

/** Gives the function that ends the watch. */
export function watchSeenPart(onChange: () => void): () => void {
  const endWatch = window.parent === window ? undefined : watchFrame(onChange)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    endWatch?.()
    document.removeEventListener('visibilitychange', onChange)
  }
}
