// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { orgId } from '../../../test/support/records'
import { initialWindowList } from '../../state/windowList/windowList'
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

test.each([
  ['the browser moves the view to the bottom', { from: 1500, leaving: 10, to: 600, expected: 500 }],
  ['the browser moves the view further up than that', { from: 1500, leaving: 10, to: 200, expected: 500 }],
  ['the reader has scrolled on unnoticed', { from: 1000, leaving: 2, to: 1100, expected: 900 }],
])('rows in view stand still when rows above them leave and %s', (_, { from, leaving, to, expected }) => {
  const container = aContainer(from)
  const settings = { address: ['conversations', orgId, false] as const }
  const viewpoint = { goal: undefined, reading: null, followsHome: false, isScrolling: false, drawn: null }
  const commit = { settings, list: initialWindowList, drawn: [0, 0] satisfies Indexes }
  const scroller = new ListScroller({ container, content: container }, viewpoint, commit)
  scroller.adjust(commit)

  for (let i = 0; i < leaving; i++) container.querySelector('li')?.remove()
  container.scrollTop = to
  scroller.adjust(commit)
  expect(container.scrollTop).toBe(expected)
})
