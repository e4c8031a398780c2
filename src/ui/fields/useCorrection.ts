// Keeps boxes and selects true to the state when a handler refuses what the user chose.
import { useReducer } from 'react'

/**
 * The browser shows a choice at once. A refused choice changes no state, so nothing would draw the control again.
 * The returned function draws it again after the frame in which an accepted choice would have arrived.
 */
export function useCorrection(): () => void {
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  return () => requestAnimationFrame(() => requestAnimationFrame(() => redraw()))
}
