// The helpdesk: its questions by source, the way taken through them, and the answer.
import * as v from 'valibot'
import { QuestionIndexSchema } from '../../model/helpdesk/questionIndex'
import { AnswerSchema } from '../../model/helpdesk/questions'
import { anyMap, boolean, closedRecord, type Infer, instant, keywordOf, string } from '../../model/schema'
import { question, restarted, unsaved } from '../spelling'

const StepSchema = v.strictTuple([
  string,
  keywordOf(['helpdesk/questions-view', 'helpdesk/question-details-view', 'helpdesk/answer-view']),
])
export type Step = Infer<typeof StepSchema>

/** Names a request for an answer by what it was about: asking the same again could log a second ticket. */
const AskedSchema = closedRecord({ questionId: string, params: anyMap })
export type Asked = Infer<typeof AskedSchema>

const isBusy = restarted(question(boolean), false)

export const HelpdeskViewSchema = closedRecord({
  questions: QuestionIndexSchema,
  fetchedAt: unsaved(v.optional(instant)),
  reloadingIndex: isBusy,
  requestInProgress: isBusy,
  fileIoInProgress: isBusy,
  indexFailed: unsaved(v.optional(boolean)),
  /** The first step names a source by its tag, each further step a question by its id. */
  path: v.array(StepSchema),
  currentParams: anyMap,
  /** The newest request, while it is under way and once it is answered. */
  asked: unsaved(v.optional(AskedSchema)),
  answer: v.nullable(AnswerSchema),
})
export type HelpdeskView = Infer<typeof HelpdeskViewSchema>

/** A question's form, which may lie under the page of its answer. */
export function isFormOpen({ path }: HelpdeskView): boolean {
  return path.some(([, view]) => view === 'helpdesk/question-details-view')
}

export const initialHelpdeskView: HelpdeskView = {
  questions: {},
  reloadingIndex: false,
  requestInProgress: false,
  fileIoInProgress: false,
  path: [],
  answer: null,
  currentParams: {},
}
