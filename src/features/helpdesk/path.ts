// Moves along the path through the questions, and keeps the view stack in step with it.
import type { State } from '../../core/store'
import { findSoleRootNode, getQuestionId } from '../../model/helpdesk/questionIndex'
import type { HelpdeskView, Step } from '../../state/org/helpdesk'
import { applyModalRules, popView, pushView } from '../../state/viewStack'
import { getHelpdesk, getSourceQuestions, isEmpty, withHelpdesk } from './helpdesk'

const listView = 'helpdesk/questions-view'

export function stepInto(state: State, step: Step, fields: Partial<HelpdeskView> = {}): State {
  return pushView(withHelpdesk(state, { ...fields, path: [...getHelpdesk(state).path, step] }), { view: step[1] })
}

/** A source's only root is no choice, so the path leads straight into it. One view stands for both steps. */
export function getPathIntoSource({ questions }: HelpdeskView, tag: string): Step[] {
  const root = findSoleRootNode(questions[tag]?.questions ?? [])
  return (root ? [tag, getQuestionId(root)] : [tag]).map((key) => [key, listView])
}

/** The level that was skipped on the way in is skipped on the way out, when there are other sources to go back to. */
export function stepBack(state: State): State {
  const helpdesk = getHelpdesk(state)
  const { path, questions } = helpdesk
  const skipsRoot =
    path.length === 2 && Object.keys(questions).length > 1 && findSoleRootNode(getSourceQuestions(helpdesk))
  const count = skipsRoot ? 2 : 1
  return popView(withHelpdesk(state, { path: path.slice(0, -count) }), count)
}

function withViews(state: State, views: string[]): State {
  const viewStack = ['helpdesk/index-view', ...views].map((view) => ({ view }))
  return applyModalRules({ ...state, viewStack, viewTransition: null })
}

/** From another tab the helpdesk opens where it was left. From within, it starts over. */
export function rebuildViewStack(state: State, newId: () => string): State {
  const helpdesk = getHelpdesk(state)
  if (isEmpty(helpdesk.questions)) return withViews(state, [])
  if (state.viewStack[0]?.view !== 'helpdesk/index-view') {
    const views = helpdesk.path.map(([, view]) => view)
    return withViews(state, views)
  }
  const [tag, other] = Object.keys(helpdesk.questions)
  const path = tag !== undefined && other === undefined ? getPathIntoSource(helpdesk, tag) : []
  const restarted = withHelpdesk(state, { path, answer: null, currentParams: { form_id: newId() } })
  return withViews(restarted, [listView])
}
