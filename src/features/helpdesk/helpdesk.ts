// Reading and changing an org's helpdesk state.
import type { State } from '../../core/store'
import { withFields } from '../../core/values'
import { findQuestion, type QuestionIndex } from '../../model/helpdesk/questionIndex'
import type { Question } from '../../model/helpdesk/questions'
import type { Uuid } from '../../model/schema'
import { defaultHelpdeskView, type HelpdeskView } from '../../state/org/helpdesk'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

export function getHelpdesk(state: State, orgId = state.selectedOrgId): HelpdeskView {
  return findOrgState(state, orgId)?.helpdeskView ?? defaultHelpdeskView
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
