// Walking through the tree of questions, and filling in a question's form.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { getDefaultValues } from '../../model/helpdesk/parameters'
import { findQuestion } from '../../model/helpdesk/questionIndex'
import { pushView } from '../../state/viewStack'
import { getHelpdesk, getSourceQuestions, withHelpdesk } from './helpdesk'
import { getPathIntoSource, stepBack, stepInto } from './path'

declare module '../../core/events' {
  interface Events {
    'helpdesk/choose-source': [tag: string]
    'helpdesk/choose-question': [questionId: string]
    'helpdesk/show-question-details': [questionId: string]
    'helpdesk/add-question-param': [parameterId: string, value: unknown]
    'helpdesk/remove-question-param': [parameterId: string]
    'helpdesk/pop-view': []
  }
}

const findListed = (state: State, questionId: string) =>
  findQuestion(getSourceQuestions(getHelpdesk(state)), questionId)

onEvent('helpdesk/choose-source', ({ state, newId }, tag) => {
  const helpdesk = getHelpdesk(state)
  if (helpdesk.path.length > 0) return undefined
  const chosen = withHelpdesk(state, { path: getPathIntoSource(helpdesk, tag), currentParams: { form_id: newId() } })
  return { state: pushView(chosen, { view: 'helpdesk/questions-view' }) }
})

onEvent('helpdesk/choose-question', ({ state, newId }, questionId) => {
  if (!findListed(state, questionId)) return undefined
  return { state: stepInto(state, [questionId, 'helpdesk/questions-view'], { currentParams: { form_id: newId() } }) }
})

onEvent('helpdesk/show-question-details', ({ state, newId }, questionId) => {
  const question = findListed(state, questionId)
  if (!question) return undefined
  const currentParams = { form_id: newId(), ...getDefaultValues(question) }
  return { state: stepInto(state, [questionId, 'helpdesk/question-details-view'], { currentParams }) }
})

onEvent('helpdesk/add-question-param', ({ state }, parameterId, value) => ({
  state: withHelpdesk(state, { currentParams: { ...getHelpdesk(state).currentParams, [parameterId]: value } }),
}))

onEvent('helpdesk/remove-question-param', ({ state }, parameterId) => {
  const { [parameterId]: _, ...currentParams } = getHelpdesk(state).currentParams
  return { state: withHelpdesk(state, { currentParams }) }
})

onEvent('helpdesk/pop-view', ({ state }) => ({ state: stepBack(state) }))
