// The rows of a list that may hold thousands. They are drawn in stretches, each when the reader comes near it.
import { type CSSProperties, type ReactNode, useEffect, useMemo, useRef, useState } from 'react'

const stretchLength = 100

interface Props<Item> {
  items: readonly Item[]
  /** Draws one item, with its key. */
  children: (item: Item) => ReactNode
  /** Hears what is drawn, so that it can be fetched. */
  onDraw?: (items: readonly Item[]) => void
  /** Tells the row to which the reader comes back. It is drawn from the start. */
  isReturnedTo?: (item: Item) => boolean
  /** The element of a row, which also stands for the rows that are not drawn. */
  as?: 'li' | 'div' | undefined
}

export function ManyRows<Item>({ items, ...props }: Props<Item>) {
  const stretches = useMemo(() => {
    const count = Math.ceil(items.length / stretchLength)
    const starts = Array.from({ length: count }, (_, i) => i * stretchLength)
    return starts.map((start) => ({ start, items: items.slice(start, start + stretchLength) }))
  }, [items])
  return stretches.map(({ start, items: some }) => (
    <Stretch key={start} {...props} items={some} isFirst={start === 0} />
  ))
}

/** Once drawn, it stays: a row that goes could take the focus with it. */
function Stretch<Item>({ items, isFirst, children, onDraw, isReturnedTo, as }: Props<Item> & { isFirst: boolean }) {
  const [isDrawn, setDrawn] = useState(() => isFirst || (!!isReturnedTo && items.some(isReturnedTo)))
  useEffect(() => {
    if (isDrawn) onDraw?.(items)
  }, [isDrawn, items, onDraw])
  return isDrawn ? items.map((item) => children(item)) : <Gap rows={items.length} as={as} onApproach={setDrawn} />
}

/** New rows grow as the records of their people come. Whoever has jumped to the end of the list stays there meanwhile. */
function stayAtEnd(scroller: Element): void {
  const isAtEnd = () => scroller.scrollTop > 0 && scroller.scrollTop + scroller.clientHeight > scroller.scrollHeight - 2
  if (!isAtEnd()) return
  const sizes = new ResizeObserver(() => scroller.scrollTo({ top: scroller.scrollHeight }))
  for (const content of scroller.children) sizes.observe(content)
  scroller.addEventListener('scroll', function follow() {
    if (isAtEnd()) return
    sizes.disconnect()
    scroller.removeEventListener('scroll', follow)
  })
}

interface GapProps extends Pick<Props<never>, 'as'> {
  rows: number
  onApproach: (isNear: boolean) => void
}

function Gap({ rows, as: Element = 'li', onApproach }: GapProps) {
  const element = useRef<HTMLLIElement & HTMLDivElement>(null)
  useEffect(() => {
    if (!element.current) return undefined
    const root = element.current.closest('.scrolls-horizontally, section')
    const observer = new IntersectionObserver(
      (seen) => {
        const isNear = seen.some(({ isIntersecting }) => isIntersecting)
        if (isNear && root) stayAtEnd(root)
        onApproach(isNear)
      },
      // One more screen on each side of the view.
      { root, rootMargin: '100%' },
    )
    observer.observe(element.current)
    return () => observer.disconnect()
  }, [onApproach])
  return <Element ref={element} className="undrawn-rows" aria-hidden style={{ '--rows': rows } as CSSProperties} />
}
