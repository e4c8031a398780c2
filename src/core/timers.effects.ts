// Events for later.
import { dispatch, onEffect } from './events'

declare module './events' {
  interface Effects {
    dispatchLater: { event: AppEvent; delay: number }
    /** Of the requests with one key, only the last within its delay dispatches its event. */
    dispatchDebounce: { key: string; event: AppEvent; delay: number }
    /** Dispatches the event that waits under this key at once, if there is one. */
    dispatchWaiting: string
  }
}

const waiting = new Map<string, { timer: ReturnType<typeof setTimeout>; fire: () => void }>()

onEffect('dispatchLater', ({ event, delay }) => {
  setTimeout(() => dispatch(...event), delay)
})

onEffect('dispatchDebounce', ({ key, event, delay }) => {
  const fire = () => {
    clearTimeout(waiting.get(key)?.timer)
    waiting.delete(key)
    dispatch(...event)
  }
  clearTimeout(waiting.get(key)?.timer)
  waiting.set(key, { timer: setTimeout(fire, delay), fire })
})

onEffect('dispatchWaiting', (key) => waiting.get(key)?.fire())
