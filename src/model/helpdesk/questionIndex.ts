// The trees of questions of an org's helpdesk, by the tag of their source.
import * as v from 'valibot'
import { log } from '../../core/log'
import { compare, isPresent } from '../../core/values'
import { closedRecord, type Infer, mapOf, string } from '../schema'
import { type HelpdeskQuestions, type Question, QuestionSchema, toText } from './questions'
import { HelpdeskSourceDescriptionSchema } from './source'

export const QuestionIndexSchema = mapOf(
  string,
  // A list, because an object would sort the questions by their numeric ids.
  closedRecord({ source: HelpdeskSourceDescriptionSchema, questions: v.array(QuestionSchema) }),
)
export type QuestionIndex = Infer<typeof QuestionIndexSchema>

/** Of two sources with one tag, or two questions with one id, the later counts. */
export function buildQuestionIndex(entries: HelpdeskQuestions['helpdesk-questions']): QuestionIndex {
  return Object.fromEntries(
    entries.map(({ 'helpdesk-source': source, questions }) => [source.tag, { source, questions: arrange(questions) }]),
  )
}

function arrange(received: Question[]): Question[] {
  const byId = new Map(received.map((question) => [getQuestionId(question), question]))
  const isPlaced = (question: Question) => isRoot(question) || byId.has(findParentId(question) ?? '')
  const questions = [...byId.values()]
  log.debug('orphaned nodes: ', questions.filter((question) => !isPlaced(question)).map(getQuestionId))
  return questions.filter(isPlaced).sort((a, b) => compare(a.order ?? -Infinity, b.order ?? -Infinity))
}

export function getQuestionId(question: Question): string {
  return toText(question.id)
}

export function isRoot({ ancestry }: Question): boolean {
  return !isPresent(ancestry)
}

function findParentId({ ancestry }: Question): string | undefined {
  const id = Number.parseInt(ancestry?.split('/').at(-1) ?? '', 10)
  return Number.isNaN(id) ? undefined : String(id)
}

export function findQuestion(questions: Question[], id: string | undefined): Question | undefined {
  return questions.find((question) => getQuestionId(question) === id)
}

export function getChildNodes(questions: Question[], parentId: string): Question[] {
  return questions.filter((question) => findParentId(question) === parentId && getQuestionId(question) !== parentId)
}

export function getParentIds(questions: Question[]): ReadonlySet<string | undefined> {
  return new Set(questions.map(findParentId))
}

/** The root of a source that has only one, when that root holds further questions and is not itself answered. */
export function findSoleRootNode(questions: Question[]): Question | undefined {
  const [root, other] = questions.filter(isRoot)
  return !other && root?.action === 'node' ? root : undefined
}
