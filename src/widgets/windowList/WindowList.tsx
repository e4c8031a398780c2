// The one component that shows a paged list: it draws the rows around the reader, and fetches what is missing.
import { type ComponentType, memo, type ReactNode, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { useSubscription } from '../../core/useSubscription'
import type { ItemAt, ListAddress } from '../../state/windowList/addresses'
import { type Entry, isUnavailable, type WindowList as List, type ListSection } from '../../state/windowList/windowList'
import { classNames } from '../../ui/classNames'
import { EmptyState, LoadFailure, Unavailable } from '../../ui/EmptyState'
import { ErrorBoundary, RenderError } from '../../ui/ErrorBoundary'
import { chooseDrawn } from './drawnRows'
import { startScrollBehaviour } from './scrollBehaviour'
import { createViewpoint, type ListSettings } from './viewpoint'
import './windowList.css'

export interface RowProps<Item> {
  item: Item
  /** The first of a run of entries that belong together. Always false in a list without `startsRun`. */
  isFirstOfRun: boolean
  /** The id of the entry that begins the run, unless that is too far away to be drawn. */
  runId?: string | undefined
}

interface Props<Address extends ListAddress> extends ListSettings {
  address: Address
  id: string
  className?: string
  /** Draws one entry as one `li`. */
  Row: ComponentType<RowProps<ItemAt<Address>>>
  startsRun?: (previous: ItemAt<Address>, item: ItemAt<Address>) => boolean
  /** The headings of the sections that the list may have. */
  sections?: readonly ListSection[]
  preContent?: ReactNode
  postContent?: ReactNode
  /** What stands in the place of the rows when the service has none. */
  empty?: ReactNode
}

/** The list stays with the address that it was mounted with: give it a key that changes with the address. */
export function WindowList<Address extends ListAddress>(props: Props<Address>) {
  const { address, Row, startsRun, sections = [] } = props
  const list = useSubscription('winlist/data', address)
  const { container, content, drawn } = useScrolling(props, list)
  const above = list.showing[drawn[0] - 1]
  let runId: string | undefined

  return (
    <section ref={container} id={props.id} className={classNames(props.className, 'window-list')}>
      <div className="window-list-content">
        <ul ref={content} className="list-group">
          {props.preContent && <ErrorBoundary fallback={<RenderError as="li" />}>{props.preContent}</ErrorBoundary>}
          {toSections(list.showing.slice(...drawn)).map(([section, entries]) => (
            <li key={section ?? ''} className="list-section">
              {section !== null && <h3>{sections.findLast((known) => known.section === section)?.label}</h3>}
              <ul>
                {entries.map(({ id, item }, index) => {
                  const previous = entries[index - 1] ?? (above?.section === section ? above : undefined)
                  const isFirst = startsRun && (!previous || startsRun(previous.item as never, item as never))
                  if (isFirst) runId = id
                  return (
                    <GuardedRow key={id} Row={Row as never} item={item} isFirstOfRun={isFirst === true} runId={runId} />
                  )
                })}
              </ul>
            </li>
          ))}
          {props.postContent}
        </ul>
        <NoRows list={list} empty={props.empty} />
      </div>
    </section>
  )
}

/** Always an `EmptyState`, so that screen readers know the place before a search turns out to have found nothing. */
function NoRows({ list, empty }: { list: List; empty: ReactNode }) {
  if (list.showing.length > 0) return <EmptyState />
  if (isUnavailable(list)) return Unavailable()
  if (list.failures > 0) return LoadFailure({})
  if (!list.atStart || !list.atEnd || list.owedQuery?.point === 'replace') return <EmptyState isLoading />
  return typeof empty === 'object' ? empty : <EmptyState>{empty}</EmptyState>
}

const GuardedRow = memo(({ Row, ...props }: RowProps<unknown> & { Row: ComponentType<RowProps<unknown>> }) => (
  <ErrorBoundary fallback={<RenderError as="li" />}>
    <Row {...props} />
  </ErrorBoundary>
))

/** The entries without a section come first, then the sections in ascending order. */
function toSections(showing: readonly Entry[]): [section: string | null, entries: Entry[]][] {
  const sections = new Map<string | null, Entry[]>()
  for (const entry of showing) {
    const section = sections.get(entry.section)
    if (section) section.push(entry)
    else sections.set(entry.section, [entry])
  }
  return [...sections].sort(([a], [b]) => (a === null || (b !== null && a < b) ? -1 : 1))
}

function useScrolling(settings: ListSettings, list: List) {
  const container = useRef<HTMLElement>(null)
  const content = useRef<HTMLUListElement>(null)
  const behaviour = useRef<ReturnType<typeof startScrollBehaviour>>(undefined)
  const [viewpoint] = useState(() => createViewpoint(settings, list))
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const drawn = chooseDrawn(list, viewpoint, settings)

  useLayoutEffect(() => () => behaviour.current?.end(), [])

  useLayoutEffect(() => {
    if (!container.current || !content.current) return
    const commit = { settings, list, drawn }
    const elements = { container: container.current, content: content.current }
    behaviour.current ??= startScrollBehaviour(elements, viewpoint, commit, redraw)
    behaviour.current.settle(commit)
  })

  return { container, content, drawn }
}
