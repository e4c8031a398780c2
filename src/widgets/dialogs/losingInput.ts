// The question before a step that throws away what the user has entered.
import type { Effects, Outcome } from '../../core/events'
import type { State } from '../../core/store'
import { cancelItem } from '../contextMenu/menus'

/** Another site's frame shows no confirmation, so there a menu offers the step, under the label `choice`. */
export function askBeforeLosingInput(state: State, choice: string, question: Effects['nativeConfirm']): Outcome {
  if (state.platform.id !== 'iframe') return { nativeConfirm: question }
  return {
    dispatch: [
      'new-context-menu/show',
      [{ label: { icon: 'warning', text: choice }, action: question.ok }, cancelItem],
    ],
  }
}
