// On a quick line the first list is drawn once, with all its names. Drawing it empty and then name by name takes longer.
import { getState } from '../core/store'
import { read, whenTrue } from '../core/subscriptions'

/** On a slower line the page shows what there is. */
const longestWaitMs = 100

/**
 * Lets each drawing through, but the first one of a list only when the first screen is done. Until then, the splash page
 * stays. A list that the phone has saved is there from the start, and waits for nothing.
 */
export function holdFirstScreen(): (draw: () => void) => void {
  let hasWaited = false
  return (draw) => {
    const isListNew = read('initialised') && read('selected-org-id') !== null && !getState().restoreTimings
    if (hasWaited || !isListNew) return draw()
    hasWaited = true
    void whenTrue(longestWaitMs, 'is-first-screen-done').then(draw)
  }
}
