// Reading and changing an org's helpdesk state.
import type { State } from '../../core/store'
import { isEqual, withFields } from '../../core/values'
import { getDefaultValues } from '../../model/helpdesk/parameters'
import { findQuestion, type QuestionIndex } from '../../model/helpdesk/questionIndex'
import type { Question } from '../../model/helpdesk/questions'
import type { Uuid } from '../../model/schema'
import { defineForm } from '../../state/editorViews'
import { type HelpdeskView, initialHelpdeskView, isFormOpen } from '../../state/org/helpdesk'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

export const failureText = "Something went wrong or we couldn't find you an answer for you query."

export function getHelpdesk(state: State, orgId = state.selectedOrgId): HelpdeskView {
  return findOrgState(state, orgId)?.helpdeskView ?? initialHelpdeskView
}

export function withHelpdesk(state: State, fields: Partial<HelpdeskView>, orgId: Uuid | null = state.selectedOrgId) {
  return updateOrgState(state, orgId, ({ helpdeskView }) => ({ helpdeskView: withFields(helpdeskView, fields) }))
}

export function isEmpty(index: QuestionIndex): boolean {
  return Object.keys(index).length === 0
}

type Place = Pick<HelpdeskView, 'questions' | 'path'>

/** All questions of the source that the path starts at. */
export function getSourceQuestions({ questions, path: [first] }: Place): Question[] {
  return (first && questions[first[0]]?.questions) ?? []
}

export function findCurrentQuestion(place: Place): Question | undefined {
  return findQuestion(getSourceQuestions(place), place.path.slice(1).at(-1)?.[0])
}

// The form outlasts a visit to another tab. It is emptied once its answer is shown.
defineForm((state) => {
  const helpdesk = getHelpdesk(state)
  const question = findCurrentQuestion(helpdesk)
  const isAnswered = helpdesk.answer && isEqual(helpdesk.asked?.params, helpdesk.currentParams)
  if (!question || !isFormOpen(helpdesk) || isAnswered) return false
  const { form_id, ...entered } = helpdesk.currentParams
  const defaults = getDefaultValues(question)
  return Object.entries(entered).some(([id, value]) => !isEqual(value, defaults[id]))
})
