// Makes the message list one stop for the Tab key. Inside it, Up and Down move from message to message, Left and Right
// through the links and buttons of a message, and Enter opens the message's menu.
import { useLayoutEffect } from 'react'

const rowSelector = '.type-message'
const controlSelector = 'a[href], button:enabled, video[controls], iframe'

const findAll = (within: Element, selector: string) => [...within.querySelectorAll<HTMLElement>(selector)]

export function useMessageKeys(listId: string): void {
  useLayoutEffect(() => {
    const list = document.getElementById(listId)
    if (!list) return undefined
    const listening = new AbortController()
    const { signal } = listening
    const update = () => keepOneTabStop(list)

    // Links and buttons come from many components, and rows are drawn as they come near the reader.
    const observer = new MutationObserver(update)
    observer.observe(list, { childList: true, subtree: true })
    list.addEventListener('focusin', update, { signal })
    list.addEventListener('focusout', ({ relatedTarget }) => keepOneTabStop(list, relatedTarget), { signal })
    list.addEventListener('focus', () => list.matches(':focus-visible') && focusRowInView(list), { signal })
    list.addEventListener('keydown', (event) => onKeyDown(list, event), { signal })
    update()
    return () => {
      observer.disconnect()
      listening.abort()
    }
  }, [listId])
}

/** The list itself is the stop. While the focus is inside it is none, so that Shift+Tab leaves the list at once. */
function keepOneTabStop(list: HTMLElement, focused: EventTarget | null = document.activeElement): void {
  for (const control of findAll(list, `:is(${controlSelector}):not([tabindex="-1"])`)) control.tabIndex = -1
  list.tabIndex = focused instanceof Node && list.contains(focused) ? -1 : 0
}

/** The newest message that is on screen, so that entering the list does not scroll it. */
function focusRowInView(list: HTMLElement): void {
  const { bottom } = list.getBoundingClientRect()
  const rows = findAll(list, rowSelector)
  rows.findLast((row) => row.getBoundingClientRect().top < bottom)?.focus({ preventScroll: true })
}

function onKeyDown(list: HTMLElement, event: KeyboardEvent): void {
  const { target, key } = event
  const row = target instanceof HTMLElement ? target.closest<HTMLElement>(rowSelector) : null
  if (!row || event.altKey || event.ctrlKey || event.metaKey) return
  const rows = findAll(list, rowSelector)
  const stops = [row, ...findAll(row, controlSelector)]
  const [rowIndex, stopIndex] = [rows.indexOf(row), stops.indexOf(target as HTMLElement)]

  if (target === row && (key === 'Enter' || key === ' ')) row.querySelector<HTMLElement>('.message-actions')?.click()
  else if (key === 'ArrowUp') moveTo(rows[rowIndex - 1])
  else if (key === 'ArrowDown') moveTo(rows[rowIndex + 1])
  else if (key === 'ArrowLeft') moveTo(stops.at(stopIndex - 1))
  else if (key === 'ArrowRight') moveTo(stops[stopIndex + 1] ?? row)
  else return
  event.preventDefault()
}

/** Scrolling to the edge of what is drawn makes the list draw, or fetch, the messages beyond it. */
function moveTo(element: HTMLElement | undefined): void {
  element?.focus({ preventScroll: true })
  element?.scrollIntoView({ block: 'nearest' })
}
