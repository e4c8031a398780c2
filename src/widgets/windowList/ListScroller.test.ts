// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { orgId } from '../../../test/support/records'
import { initialWindowList, toEntry } from '../../state/windowList/windowList'
import type { Indexes } from './drawnRows'
import { ListScroller } from './ListScroller'

/** A view of 400 pixels onto 20 rows of 100 pixels. */
function aContainer(scrollTop: number) {
  const container = document.body.appendChild(document.createElement('div'))
  container.innerHTML = `<div class="list-section"><ul>${'<li></li>'.repeat(20)}</ul></div>`
  const getRows = () => [...container.querySelectorAll('li')]
  for (const row of getRows())
    row.getBoundingClientRect = () => new DOMRect(0, getRows().indexOf(row) * 100 - container.scrollTop, 0, 100)
  Object.defineProperty(container, 'clientHeight', { value: 400 })
  Object.defineProperty(container, 'scrollHeight', { get: () => getRows().length * 100 })
  return Object.assign(container, { scrollTop })
}

const settings = { address: ['conversations', orgId, false] as const }
const viewpoint = { goal: undefined, reading: null, followsHome: false, isScrolling: false, drawn: null }

test.each([
  ['the browser moves the view to the bottom', { from: 1500, leaving: 10, to: 600, expected: 500 }],
  ['the browser moves the view further up than that', { from: 1500, leaving: 10, to: 200, expected: 500 }],
  ['the reader has scrolled on unnoticed', { from: 1000, leaving: 2, to: 1100, expected: 900 }],
])('rows in view stand still when rows above them leave and %s', (_, { from, leaving, to, expected }) => {
  const container = aContainer(from)
  const commit = { settings, list: initialWindowList, drawn: [0, 0] satisfies Indexes }
  const scroller = new ListScroller({ container, content: container }, { ...viewpoint }, commit)
  scroller.adjust(commit)

  for (let i = 0; i < leaving; i++) container.querySelector('li')?.remove()
  container.scrollTop = to
  scroller.adjust(commit)
  expect(container.scrollTop).toBe(expected)
})

test('a row that the list has opened at is back in its place once the rows below it are there again', () => {
  const container = aContainer(0)
  const commitRows = (count: number) => {
    const showing = Array.from({ length: count }, (_, i) => toEntry(`${i}`, i, null))
    return {
      settings: { ...settings, markerValue: 10 },
      list: { ...initialWindowList, showing },
      drawn: [0, count] as Indexes,
    }
  }
  const scroller = new ListScroller({ container, content: container }, { ...viewpoint, goal: 'marker' }, commitRows(20))
  scroller.adjust(commitRows(20))
  const rows = [...container.querySelectorAll('li')].slice(12)
  for (const row of rows) row.remove()
  scroller.adjust(commitRows(12))
  expect([container.scrollTop, scroller.lacksRowsBelow]).toEqual([799, true])

  container.querySelector('ul')?.append(...rows)
  scroller.adjust(commitRows(20))
  expect([container.scrollTop, scroller.lacksRowsBelow]).toEqual([1000, false])
})
