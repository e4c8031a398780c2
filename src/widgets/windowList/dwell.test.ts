import { expect, onTestFinished, test, vi } from 'vitest'
import { watchDwell } from './dwell'

type Move = [atMs: number, top: number, height: number]

/** When a row that moves like this in a list of 400 px counts as seen. */
function findSeenAt(moves: Move[]): number | undefined {
  let box = { top: 0, bottom: 0 }
  let report: (reports: object[]) => void = () => {}
  let seenAt: number | undefined
  vi.useFakeTimers({ now: 0 })
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals())
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      constructor(callback: typeof report) {
        report = callback
      }
    },
  )
  const list = { getBoundingClientRect: () => ({ top: 0, bottom: 400 }) }
  const row = { closest: () => list, getBoundingClientRect: () => box }
  watchDwell(row as unknown as Element, () => {
    seenAt ??= Date.now()
  })
  for (const [atMs, top, height] of moves) {
    vi.advanceTimersByTime(atMs - Date.now())
    box = { top, bottom: top + height }
    report([{ isIntersecting: top < 400 }])
  }
  vi.runAllTimers()
  return seenAt
}

// biome-ignore format: a case in each line
test.each<[string, Move[], number | undefined]>([
  ['half in view', [[0, 300, 200]], 2000],
  ['less than half in view', [[0, 301, 200]], undefined],
  ['tall, and filling half of the list', [[0, 200, 900]], 2000],
  ['scrolled away in time', [[0, 0, 200], [1500, 500, 200]], undefined],
  ['barely in view when its time is up, and in view again later', [[0, 0, 200], [1500, 350, 200], [3000, 0, 200]], 5000],
])('a row that is %s', (_, moves, seenAt) => {
  expect(findSeenAt(moves)).toBe(seenAt)
})
