// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { ManyRows } from './ManyRows'

test('the rows of a long list are drawn, and asked for, when the reader comes near them', () => {
  const approach: ((isIntersecting: boolean) => void)[] = []
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(report: (seen: { isIntersecting: boolean }[]) => void) {
        approach.push((isIntersecting) => report([{ isIntersecting }]))
      }
      observe() {}
      disconnect() {}
    },
  )
  const people = Array.from({ length: 5000 }, (_, i) => i)
  const asked: number[] = []
  const onDraw = (some: readonly number[]) => void asked.push(...some)
  const list = document.createElement('ul')
  const getRows = () => [...list.querySelectorAll('b')].map(({ textContent }) => Number(textContent))
  void act(() =>
    createRoot(list).render(
      <ManyRows items={people} onDraw={onDraw}>
        {(person) => (
          <li key={person}>
            <b>{person}</b>
          </li>
        )}
      </ManyRows>,
    ),
  )
  expect(getRows()).toEqual(people.slice(0, 100))

  void act(() => approach.at(-1)?.(true))
  expect(getRows()).toEqual([...people.slice(0, 100), ...people.slice(-100)])
  expect(asked).toEqual(getRows())
  vi.unstubAllGlobals()
})
