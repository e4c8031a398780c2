// The one component that shows a paged list: it starts the first fetch, draws the entries, and follows the scrolling.
import { type ComponentType, memo, type ReactNode, useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import type { ItemAt, ListAddress } from '../../state/windowList/addresses'
import type { Entry, WindowListAnchor } from '../../state/windowList/windowList'
import { classNames } from '../../ui/classNames'
import { ErrorBoundary, RenderError } from '../../ui/ErrorBoundary'
import { type ScrollSettings, startScrollBehaviour } from './scrollBehaviour'
import './windowList.css'

export interface RowProps<Item> {
  item: Item
  /** The first of a run of entries that belong together. */
  isPartitionLeader: boolean
}

interface Props<Address extends ListAddress> extends ScrollSettings {
  address: Address
  id: string
  className?: string
  /** Draws one entry as one `li`. */
  Row: ComponentType<RowProps<ItemAt<Address>>>
  startsPartition?: (previous: ItemAt<Address>, item: ItemAt<Address>) => boolean
  /** The headings of the sections. */
  anchors?: readonly WindowListAnchor[]
  initialFilt?: string
  initialAnchor?: string
  /** The record at which the first page begins. */
  initialElement?: Pick<Entry, 'id' | 'sortKey'> | undefined
  preContent?: ReactNode
  postContent?: ReactNode
}

/** It stays with the address that it was mounted with: give it a key that changes with the address. */
export function WindowList<Address extends ListAddress>(props: Props<Address>) {
  const { address, Row, startsPartition, anchors = [] } = props
  const { showing, inFlight } = useSubscription('winlist/data', address)
  const { container, content } = useLifecycle(props, showing)

  return (
    <section ref={container} id={props.id} className={classNames(props.className, 'window-list')}>
      <div className="window-list-content">
        <ul ref={content} className="list-group">
          {props.preContent && <ErrorBoundary fallback={<RenderError as="li" />}>{props.preContent}</ErrorBoundary>}
          {toSections(showing).map(([anchor, entries]) => (
            <li key={anchor ?? 'default-anchor-key'} className="list-section">
              {anchor !== null && <h3>{anchors.findLast((known) => known.anchor === anchor)?.label}</h3>}
              <ul>
                {entries.map(({ id, item }, index) => {
                  const previous = entries[index - 1]
                  const isLeader = !previous || startsPartition?.(previous.item as never, item as never)
                  return <GuardedRow key={id} Row={Row as never} item={item} isPartitionLeader={isLeader === true} />
                })}
              </ul>
            </li>
          ))}
          {props.postContent}
        </ul>
      </div>
      {inFlight && showing.length === 0 && (
        <p className="loading" role="status" aria-label="Loading">
          <span className="spinner" />
        </p>
      )}
    </section>
  )
}

const GuardedRow = memo(({ Row, ...props }: RowProps<unknown> & { Row: ComponentType<RowProps<unknown>> }) => (
  <ErrorBoundary fallback={<RenderError as="li" />}>
    <Row {...props} />
  </ErrorBoundary>
))

/** The entries without an anchor come first, then the anchors in ascending order. */
function toSections(showing: readonly Entry[]): [anchor: string | null, entries: Entry[]][] {
  const sections = new Map<string | null, Entry[]>()
  for (const entry of showing) {
    const section = sections.get(entry.anchor)
    if (section) section.push(entry)
    else sections.set(entry.anchor, [entry])
  }
  return [...sections].sort(([a], [b]) => (a === null || (b !== null && a < b) ? -1 : 1))
}

function useLifecycle<Address extends ListAddress>(props: Props<Address>, showing: readonly Entry[]) {
  const container = useRef<HTMLElement>(null)
  const content = useRef<HTMLUListElement>(null)
  const first = useRef(props)
  const behaviour = useRef<ReturnType<typeof startScrollBehaviour>>(undefined)

  useLayoutEffect(() => {
    const { address, initialFilt: filt = null, initialAnchor: anchor, initialElement: element } = first.current
    const from = element && { from: [element.sortKey, element.id] as [Entry['sortKey'], string] }
    if (!read('winlist/data', address).initialised) {
      dispatch('winlist/fetch', address, { point: 'init', filt, ...from, ...(anchor !== undefined && { anchor }) })
    }
    return () => {
      behaviour.current?.end()
      dispatch('winlist/clear-in-flight-flag', address)
    }
  }, [])

  useLayoutEffect(() => {
    if (!container.current || !content.current) return
    const commit = { ...props, showing }
    behaviour.current ??= startScrollBehaviour(container.current, content.current, commit)
    behaviour.current.settle(commit)
  })

  return { container, content }
}
