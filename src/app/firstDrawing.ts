// On a quick line the first list is drawn once, with all its names. Drawing it empty and then name by name takes longer.
import { read } from '../core/subscriptions'

/** On a slower line the page shows what there is. */
const longestWaitMs = 100

/** Tells of each frame whether to draw it. Until the first screen is done, the splash page stays. */
export function waitForFirstScreen(): () => boolean {
  let isWaiting = false
  let isOver = false
  const end = () => {
    isOver = true
  }
  return () => {
    if (isOver || !read('initialised') || read('selected-org-id') === null) return true
    if (!isWaiting) setTimeout(end, longestWaitMs)
    isWaiting = true
    if (read('is-first-screen-done')) end()
    return isOver
  }
}
