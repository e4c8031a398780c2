// What the helpdesk's pages show, for the selected org.
import { defineSubscriptions, selectPart } from '../../core/subscriptions'
import { hasRequiredValues, type ParameterValues } from '../../model/helpdesk/parameters'
import {
  findQuestion,
  findSoleRootNode,
  getChildNodes,
  getParentIds,
  getQuestionId,
  isRoot,
} from '../../model/helpdesk/questionIndex'
import { isAnswerable, type Question } from '../../model/helpdesk/questions'
import type { HelpdeskSourceDescription } from '../../model/helpdesk/source'
import { type HelpdeskView, initialHelpdeskView } from '../../state/org/helpdesk'
import { readOrg } from '../../state/org/readOrg'
import { findCurrentQuestion, getSourceQuestions } from './helpdesk'

interface ListedQuestion {
  question: Question
  /** Neither an answer nor further questions lie behind it. */
  isDeadEnd: boolean
}

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'helpdesk/view': () => HelpdeskView
    'helpdesk/sources': () => HelpdeskSourceDescription[]
    'helpdesk/questions': () => ListedQuestion[]
    'helpdesk/questions-trail': () => Question[]
    'helpdesk/question-details': () => Question | undefined
    'helpdesk/current-params': () => ParameterValues
    'helpdesk/all-params-provided?': () => boolean
  }
}

const readHelpdesk = () => readOrg('helpdeskView') ?? initialHelpdeskView
const readIndex = selectPart(() => readHelpdesk().questions)
const readPath = selectPart(() => readHelpdesk().path)
const readPlace = () => ({ questions: readIndex(), path: readPath() })
const readQuestion = selectPart(() => findCurrentQuestion(readPlace()))

defineSubscriptions({
  'helpdesk/view': readHelpdesk,
  'helpdesk/sources': () => Object.values(readIndex()).map(({ source }) => source),

  'helpdesk/questions': () => {
    const all = getSourceQuestions(readPlace())
    const [nodeId] = readPath().slice(1).at(-1) ?? []
    const parentIds = getParentIds(all)
    return (nodeId === undefined ? all.filter(isRoot) : getChildNodes(all, nodeId)).map((question) => ({
      question,
      isDeadEnd: question.action === 'node' ? !parentIds.has(getQuestionId(question)) : !isAnswerable(question),
    }))
  },

  'helpdesk/questions-trail': () => {
    const all = getSourceQuestions(readPlace())
    const steps = readPath().slice(findSoleRootNode(all) ? 2 : 1)
    return steps.flatMap(([id]) => findQuestion(all, id) ?? [])
  },

  'helpdesk/question-details': readQuestion,
  'helpdesk/current-params': () => readHelpdesk().currentParams,
  'helpdesk/all-params-provided?': () => {
    const question = readQuestion()
    return !!question && hasRequiredValues(question, readHelpdesk().currentParams)
  },
})
