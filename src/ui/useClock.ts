// The current time, for views that change as it passes.
import { useEffect, useReducer } from 'react'

const periodsMs = { second: 1000, minute: 60_000 }
type Period = keyof typeof periodsMs

interface Clock {
  readonly views: Set<() => void>
  timer?: ReturnType<typeof setTimeout>
}

/** All views of one period share a timer, so that a long list does not start one for each row. */
const clocks: Record<Period, Clock> = { second: { views: new Set() }, minute: { views: new Set() } }

function awaitTick(period: Period): void {
  const periodMs = periodsMs[period]
  const tick = () => {
    awaitTick(period)
    for (const redraw of clocks[period].views) redraw()
  }
  clocks[period].timer = setTimeout(tick, periodMs - (Date.now() % periodMs))
}

/** Draws the view again at every full second or minute. */
export function useClock(period: Period): Date {
  const [, redraw] = useReducer((ticks: number) => ticks + 1, 0)
  useEffect(() => {
    const clock = clocks[period]
    if (clock.views.size === 0) awaitTick(period)
    clock.views.add(redraw)
    return () => {
      clock.views.delete(redraw)
      if (clock.views.size === 0) clearTimeout(clock.timer)
    }
  }, [period])
  return new Date()
}

/** Changes when the device travels. As a key, it has the fields for a time filled anew, or they would mean another moment. */
export function useTimeZone(): string {
  useClock('minute')
  return Intl.DateTimeFormat().resolvedOptions().timeZone
}
