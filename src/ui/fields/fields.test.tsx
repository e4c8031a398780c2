// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { eventually } from '../../../test/support/eventually'
import { Button } from '../Button'
import { Link } from '../Link'
import { CheckBox } from './CheckBox'
import { DateTimeFields } from './DateTimeFields'
import { Select } from './Select'
import { ShiftTimeFields } from './ShiftTimeFields'
import { TextArea, TextField } from './TextField'

/**
 * Pages stay in the document after their test. A query on the whole document, like the one for
 * dates and times below, therefore also finds what earlier tests have shown.
 */
function show(view: ReactNode) {
  const page = document.body.appendChild(document.createElement('div'))
  const root = createRoot(page)
  // `act` carries out the drawing and its effects before it returns, so a test can look at the
  // page right away.
  const redraw = (next: ReactNode) => void act(() => root.render(next))
  redraw(view)
  const control = page.querySelector('input, textarea, select') as HTMLInputElement
  function enter(text: string) {
    control.value = text
    // Setting `value` fires nothing by itself. Text fields listen for `input` and selects for
    // `change`, so both are sent.
    for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }))
  }
  return { control, enter, redraw }
}

test('a text field keeps its first text, whatever arrives later', () => {
  // A second drawing without a new `key` keeps the same field, whose first text is held in state.
  const { control, redraw } = show(<TextField label="Topic" initialValue="Dry dock" />)
  redraw(<TextField label="Topic" initialValue="Older text" />)
  expect(control.value).toBe('Dry dock')
})

test('a copied number or address leaves the signs behind that nobody sees, and other texts keep theirs', () => {
  const onChange = vi.fn()
  const fields = ['tel', 'email', 'text'].map((type) =>
    show(<TextField label={type} type={type} onChange={onChange} />),
  )
  for (const { enter } of fields) enter('\u202a+44\xa07700\u200b900123\u202c')
  // The no-break space has become a plain one, and the three invisible signs are gone.
  const clean = '+44 7700900123'
  expect(onChange.mock.calls.flat()).toEqual([clean, clean, '\u202a+44\xa07700\u200b900123\u202c'])
  // The cleaned text also has to replace what the field shows, not just reach the handler.
  expect(fields[0]?.control.value).toBe(clean)
})

test('the fields for a time show the same moment after a journey to another time zone', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  vi.stubEnv('TZ', 'Europe/Oslo')
  // Registered before the first expectation, so that the real clock and zone come back even when
  // the test fails.
  onTestFinished(() => void vi.unstubAllEnvs().useRealTimers())
  // In January Oslo is one hour ahead of UTC and Tokyo nine. So 20:00Z reads 21:00 and then 05:00
  // on the next day, and 04:00Z reads 05:00 and then 13:00.
  const [start, end] = [new Date('2030-01-10T20:00Z'), new Date('2030-01-11T04:00Z')]
  show(<DateTimeFields idPrefix="deadline-" initial={start} onChange={() => {}} />)
  show(<ShiftTimeFields initial={{ start, end }} onChange={() => {}} />)
  const getValues = () =>
    [...document.querySelectorAll<HTMLInputElement>('[type=date], [type=time]')].map((field) => field.value)
  expect(getValues().join(' ')).toBe('2030-01-10 21:00 2030-01-10 21:00 05:00')
  vi.stubEnv('TZ', 'Asia/Tokyo')
  // The zone changes without any event. A minute of the faked clock has to be enough for the
  // fields to notice it.
  void act(() => void vi.advanceTimersByTime(60_000))
  expect(getValues().join(' ')).toBe('2030-01-11 05:00 2030-01-11 05:00 13:00')
})

test('Return breaks the line in a text area, and is passed on unless it only confirms a composed word', () => {
  // `dispatchEvent` returns false when a handler has prevented the default, which takes a
  // cancelable event. True means that the browser would go on and break the line.
  const pressReturn = (control: Element, more: KeyboardEventInit = {}) =>
    control.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true, ...more }))
  expect(pressReturn(show(<TextArea label="About" />).control)).toBe(true)
  expect(pressReturn(show(<TextField label="Topic" />).control)).toBe(false)

  const onReturn = vi.fn()
  const { control } = show(<TextField label="Topic" onReturn={onReturn} />)
  // The first two presses belong to a word being composed, one by its flag and one by its key
  // code. The third alone is a plain Return.
  pressReturn(control, { isComposing: true })
  pressReturn(control, { keyCode: 229 })
  pressReturn(control)
  expect(onReturn).toHaveBeenCalledOnce()
})

test('a control whose work is under way takes no taps', () => {
  const onTap = vi.fn()
  for (const Control of [Link, Button]) {
    const page = document.body.appendChild(document.createElement('div'))
    const draw = (isBusy: boolean) =>
      void act(() =>
        createRoot(page).render(
          <Control isBusy={isBusy} onTap={onTap}>
            Save
          </Control>,
        ),
      )
    for (const isBusy of [true, false]) {
      draw(isBusy)
      page.querySelector<HTMLElement>('a, button')?.click()
    }
  }
  // Link and Button are each clicked once while busy and once while free: four clicks, two taps.
  expect(onTap).toHaveBeenCalledTimes(2)
})

test('a box and a select pass a choice on, and show the state again when the choice is refused', async () => {
  const onChange = vi.fn()
  const hours = [8, 9].map((value) => ({ value, label: `${value}:00` }))
  const box = show(<CheckBox label="Mute" checked={false} onChange={onChange} />)
  const select = show(<Select label="From" options={hours} value={8} onChange={onChange} />)
  // A click ticks the box in the page at once, although `checked` stays false because the mock
  // changes no state.
  box.control.click()
  select.enter('9')
  expect(onChange.mock.calls).toEqual([[true], [9]])
  // The correction waits for two animation frames, so the old state is not back yet when the
  // handlers return.
  await eventually(() => expect([box.control.checked, select.control.value]).toEqual([false, '8']))
})
