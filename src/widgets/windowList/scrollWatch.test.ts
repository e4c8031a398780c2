import { afterEach, expect, test, vi } from 'vitest'
import { measureScrolling, scrollHome, watchScrolling } from './scrollWatch'

const aContainer = (scrollTop: number, scrollHeight = 1000) =>
  Object.assign(new EventTarget(), { clientHeight: 400, scrollHeight, scrollTop })

afterEach(() => vi.useRealTimers())

test.each([
  [aContainer(0, 400), { position: 'top', nearTop: true, nearBottom: true }],
  [aContainer(201), { position: null, nearTop: false, nearBottom: false }],
  [aContainer(400), { position: null, nearBottom: true, bottomOverscroll: -200 }],
  [aContainer(599.5), { position: 'bottom' }],
])('measures %o', (container, expected) => expect(measureScrolling(container)).toMatchObject(expected))

test('scrolling home stops short of hitting the bottom', () => {
  const container = aContainer(0)
  scrollHome(container, 'bottom')
  expect(measureScrolling(container)).toMatchObject({ contScrollTop: 599, position: null, nearBottom: true })
})

test('a gesture gives one hit for each edge and one stop; a bounce gives none', () => {
  vi.useFakeTimers()
  const container = aContainer(300)
  const heard: string[] = []
  const watch = watchScrolling(container, {}, (kind) => kind !== 'scroll' && heard.push(kind))
  function gesture(...offsets: number[]) {
    for (const offset of offsets) {
      container.scrollTop = offset
      container.dispatchEvent(new Event('scroll'))
      vi.advanceTimersByTime(199)
    }
    vi.advanceTimersByTime(1)
    return heard.splice(0)
  }
  expect(gesture(200, 100, 0, 0)).toEqual(['hit-top', 'scroll-stopped'])
  expect(gesture(-30)).toEqual([])
  expect(gesture(300, 600)).toEqual(['hit-bottom', 'scroll-stopped'])
  container.scrollTop = 0
  watch.update()
  expect(gesture(0)).toEqual(['state', 'hit-top', 'scroll-stopped'])
  watch.update()
  watch.end()
  expect(gesture(600)).toEqual(['state'])
})
