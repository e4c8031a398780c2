// Events for later.
import { dispatch, onEffect } from './events'

declare module './events' {
  interface Effects {
    dispatchLater: { event: AppEvent; delay: number }
    /** Of the requests with one key, only the last within its delay dispatches its event. */
    dispatchDebounce: { key: string; event: AppEvent; delay: number }
  }
}

const timersByKey = new Map<string, ReturnType<typeof setTimeout>>()

onEffect('dispatchLater', ({ event, delay }) => {
  setTimeout(() => dispatch(...event), delay)
})

onEffect('dispatchDebounce', ({ key, event, delay }) => {
  clearTimeout(timersByKey.get(key))
  const fire = () => {
    timersByKey.delete(key)
    dispatch(...event)
  }
  timersByKey.set(key, setTimeout(fire, delay))
})
