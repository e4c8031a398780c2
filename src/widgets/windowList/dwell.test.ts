import { expect, onTestFinished, test, vi } from 'vitest'
import { watchDwell } from './dwell'

type Move = [atMs: number, top: number, height: number]

/** The height that a site around the app leaves to the list, and when the browser shows another tab. */
interface Surroundings {
  leftHeight?: number
  hiddenMs?: [from: number, to: number]
}

/** When a row that moves like this in a list of 400 px counts as seen. */
function findSeenAt(moves: Move[], { leftHeight = 400, hiddenMs = [0, 0] }: Surroundings = {}): number | undefined {
  let report: (reports: object[]) => void = () => {}
  let seenAt: number | undefined
  vi.useFakeTimers({ now: 0 })
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals())
  vi.stubGlobal('document', {
    get hidden() {
      return Date.now() >= hiddenMs[0] && Date.now() < hiddenMs[1]
    },
  })
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      constructor(callback: typeof report) {
        report = callback
      }
    },
  )
  const row = { closest: () => ({ clientHeight: 400 }) }
  watchDwell(row as unknown as Element, () => {
    seenAt ??= Date.now()
  })
  for (const [atMs, top, height] of moves) {
    vi.advanceTimersByTime(atMs - Date.now())
    const visible = Math.max(0, Math.min(leftHeight, top + height) - Math.max(0, top))
    report([{ isIntersecting: visible > 0, boundingClientRect: { height }, intersectionRect: { height: visible } }])
  }
  vi.runAllTimers()
  return seenAt
}

// biome-ignore format: a case in each line
test.each<[string, Move[], number | undefined, Surroundings?]>([
  ['half in view', [[0, 300, 200]], 2000],
  ['less than half in view', [[0, 301, 200]], undefined],
  ['tall, and filling half of the list', [[0, 200, 900]], 2000],
  ['tall, and filling what a site leaves of the list', [[0, 0, 900]], undefined, { leftHeight: 199 }],
  ['scrolled away in time', [[0, 0, 200], [1500, 500, 200]], undefined],
  ['barely in view when its time is up, and in view again later', [[0, 0, 200], [1500, 350, 200], [3000, 0, 200]], 5000],
  ['in view, but in a tab that is soon left for a while', [[0, 0, 200]], 10_000, { hiddenMs: [1000, 9000] }],
])('a row that is %s', (_, moves, seenAt, surroundings) => {
  expect(findSeenAt(moves, surroundings)).toBe(seenAt)
})
