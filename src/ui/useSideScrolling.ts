// Lets a mouse scroll a row sideways, by its wheel and by two paddles, and keeps the row's current entry in view.
import { useLayoutEffect, useRef, useState } from 'react'

type Paddles = 'hide' | 'show' | 'show-left' | 'show-right'

const stepPx = 40

/** A paddle shows while more than half of the entry at its end is out of view. */
function choosePaddles({
  scrollLeft,
  scrollWidth,
  clientWidth,
  firstElementChild,
  lastElementChild,
}: Element): Paddles {
  const isLeftDue = scrollLeft > (firstElementChild?.clientWidth ?? 0) / 2
  const isRightDue = scrollWidth - clientWidth - scrollLeft > (lastElementChild?.clientWidth ?? 0) / 2
  if (isLeftDue) return isRightDue ? 'show' : 'show-left'
  return isRightDue ? 'show-right' : 'hide'
}

/** The current entry is the one with `aria-current`. */
export function useSideScrolling<Strip extends HTMLElement>() {
  const strip = useRef<Strip>(null)
  const centred = useRef<Element>(undefined)
  const [paddles, setPaddles] = useState<Paddles>('hide')
  const step = (direction: number) => strip.current?.scrollBy(direction * stepPx, 0)
  const measure = () => setPaddles(strip.current ? choosePaddles(strip.current) : 'hide')

  useLayoutEffect(() => {
    const current = strip.current?.querySelector<HTMLElement>('[aria-current]')
    if (!strip.current || !current || current === centred.current) return
    centred.current = current
    strip.current.scrollLeft = current.offsetLeft - (strip.current.clientWidth - current.offsetWidth) / 2
    // Without a paddle at the start, nothing would tell that the first entry is cut.
    if (['hide', 'show-right'].includes(choosePaddles(strip.current))) strip.current.scrollLeft = 0
  })

  useLayoutEffect(() => {
    const element = strip.current
    if (!element) return undefined
    const onWheel = (event: WheelEvent) => {
      const isShort = element.scrollWidth <= element.clientWidth
      // There the row scrolls away with the page; see the same query in `frames.css`.
      const isWindowLow = matchMedia('(max-height: 20rem)').matches
      if (isShort || isWindowLow || event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return
      event.preventDefault()
      step(Math.sign(event.deltaY))
    }
    // Entries grow as their names arrive, which no scroll event tells.
    const sizes = new ResizeObserver(measure)
    for (const observed of [element, ...element.children]) sizes.observe(observed)
    element.addEventListener('scroll', measure)
    element.addEventListener('wheel', onWheel, { passive: false })
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', measure)
      element.removeEventListener('wheel', onWheel)
    }
  })

  return { strip, paddles, step }
}
