// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test } from 'vitest'
import { Row } from '../Row'
import { SwipeRow } from './SwipeRow'

function showRows() {
  const taps: string[] = []
  const list = document.body.appendChild(document.createElement('ul'))
  const root = createRoot(list)
  const drawRow = (id: string) => (
    <SwipeRow key={id} actions={[{ label: 'Mute', icon: 'mute', onTap: () => {} }]}>
      <Row title={id} onTap={() => taps.push(id)} />
    </SwipeRow>
  )
  void act(() => root.render(['first', 'second'].map(drawRow)))
  onTestFinished(() => root.unmount())
  // Without a layout there are no sizes to measure, so every row gets a box 400 wide and 70 high.
  // A `clientY` of 30 lies inside it, and 90 lies below.
  for (const item of list.children) item.getBoundingClientRect = () => new DOMRect(0, 0, 400, 70)

  // Events start at the link in the row and bubble up to the handlers of the list item. The
  // asynchronous `act` lets the row be drawn again before the next event.
  const fire = (row: number, event: Event) =>
    act(async () => void list.querySelectorAll('a')[row]?.dispatchEvent(event))
  const point = (row: number, type: string, clientX: number, more: PointerEventInit = {}) =>
    fire(row, new PointerEvent(type, { bubbles: true, isPrimary: true, clientX, clientY: 30, ...more }))
  const click = (row: number, detail: number) => fire(row, new MouseEvent('click', { bubbles: true, detail }))
  const wrappers = [...list.querySelectorAll<HTMLElement>('.swipe-to-reveal-content-wrapper')]

  /** As a mouse does it, with a click at the end. */
  async function drag(row: number, distance: number) {
    await point(row, 'pointerdown', 200)
    await point(row, 'pointermove', 200 + distance)
    await point(row, 'pointerup', 200 + distance)
    await click(row, 1)
  }
  // "translateX(-150px)" gives -150, and an empty transform gives 0.
  const getOffsets = () => wrappers.map(({ style }) => Number(style.transform.match(/-\d+/) ?? 0))
  return { list, taps, point, click, drag, getOffsets }
}

test('a swipe past the threshold opens or closes its own row, a shorter one closes all, and neither taps', async () => {
  const { taps, drag, getOffsets } = showRows()
  // The threshold is 50 and has to be exceeded: -51 opens the first row, and opening the second
  // leaves it open.
  await drag(0, -51)
  await drag(1, -120)
  expect(getOffsets()).toEqual([-150, -150])
  await drag(1, 51)
  expect(getOffsets()).toEqual([-150, 0])
  // Exactly 50 does not count as a swipe, so this closes every row, including the first, which was
  // not touched.
  await drag(1, -50)
  expect([getOffsets(), taps]).toEqual([[0, 0], []])
})

test('an open row stays in place until the click of a tap has found its target', async () => {
  const { point, click, drag, getOffsets } = showRows()
  await drag(0, -80)
  await point(0, 'pointerdown', 200)
  await point(0, 'pointerup', 200)
  // The press has ended without moving, yet the row must not slide back before the click, or the
  // click would hit something else.
  expect(getOffsets()).toEqual([-150, 0])
  await click(0, 1)
  expect(getOffsets()).toEqual([0, 0])
})

test('a shaky hand taps, and so does a click without a press, even right after a swipe', async () => {
  const { taps, click, drag } = showRows()
  // Three pixels are too few for a swipe, so the click at the end still counts as a tap.
  await drag(0, 3)
  await drag(1, -80)
  // A `detail` of 0 marks a click without a pointer, such as one from the keyboard. The swipe just
  // before must not swallow it.
  await click(1, 0)
  expect(taps).toEqual(['first', 'second'])
})

test.each<[string, string, PointerEventInit]>([
  ['leaves the row', 'pointermove', { clientY: 90 }],
  ['is joined by a second finger', 'pointerdown', { isPrimary: false, pointerId: 2 }],
  ['turns into scrolling', 'pointercancel', {}],
])('the row follows a drag, and snaps back when that %s', async (_, type, more) => {
  const { point, getOffsets } = showRows()
  await point(0, 'pointerdown', 200)
  // From 200 to 120 makes -80, which would open the row on release. The interruption has to cancel
  // that, so the later `pointerup` changes nothing.
  await point(0, 'pointermove', 120)
  expect(getOffsets()).toEqual([-80, 0])
  await point(0, type, 120, more)
  await point(0, 'pointerup', 120)
  expect(getOffsets()).toEqual([0, 0])
})
