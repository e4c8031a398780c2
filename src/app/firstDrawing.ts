// On a quick line the first list is drawn once, with all its names. Drawing it empty and then name by name takes longer.
import { read, whenTrue } from '../core/subscriptions'

/** On a slower line the page shows what there is. */
const longestWaitMs = 100

/** Lets each drawing through, but the first one of a list only when the first screen is done. Until then, the splash page stays. */
export function holdFirstScreen(): (draw: () => void) => void {
  let hasWaited = false
  return (draw) => {
    if (hasWaited || !read('initialised') || read('selected-org-id') === null) return draw()
    hasWaited = true
    const wait = new Promise<void>((resolve) => {
      setTimeout(resolve, longestWaitMs)
      void whenTrue('is-first-screen-done').then(resolve)
    })
    void wait.then(draw)
  }
}
