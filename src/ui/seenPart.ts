// Which part of the page can be seen. Another tab can cover the page, and another site can scroll the app's frame away,
// fold it up, or show a piece of it.

/** In pixels below the top of the page. */
type Part = Pick<DOMRect, 'top' | 'bottom'>

const nothing: Part = { top: 0, bottom: 0 }
const everything: Part = { top: 0, bottom: Number.POSITIVE_INFINITY }

/** An observer with this option reports whenever a twentieth more or less can be seen. */
export const threshold = Array.from({ length: 21 }, (_, i) => i / 20)

let partInFrame = everything

export const getSeenPart = () => (globalThis.document?.hidden ? nothing : partInFrame)

/** Gives the function that ends the watch. */
export function watchSeenPart(onChange: () => void): () => void {
  const observer = new IntersectionObserver(
    (reports) => {
      const report = reports.at(-1)
      const part = report && report.intersectionRatio < 1 ? report.intersectionRect : everything
      if (part === partInFrame) return
      partInFrame = part
      onChange()
    },
    { threshold },
  )
  observer.observe(document.documentElement)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    observer.disconnect()
    document.removeEventListener('visibilitychange', onChange)
  }
}
