// The cell that holds the one state tree. Only the event queue writes it.
import { signal } from '@preact/signals-core'

/** The tree's shape; `state/tree.ts` fills it in. */
export interface State {}

export const stateCell = signal({} as State)

/** For effects and whatever else lives outside the loop; handlers and subscriptions are handed the state. */
export function getState(): State {
  return stateCell.peek()
}
