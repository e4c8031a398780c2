// The questions that an org's helpdesk offers, and their answers.
import { isObject } from '../../core/values'
import {
  type HelpdeskAnswerRequest,
  HelpdeskAnswerSchema,
  HelpdeskQuestionsSchema,
  QuestionSchema,
} from '../../model/helpdesk/questions'
import { path } from '../address'
import { eachReadable, one, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

/** The service collects the questions from other people's systems while the request waits. */
const questionIndexTimeoutMs = 35_000

type Asked = OfOrgUser & { sourceTagOrId: string; questionId: string; body: HelpdeskAnswerRequest }

/** A question that cannot be read must not hide the others of its source. */
function withReadableQuestions(source: unknown): unknown {
  if (!isObject(source) || !Array.isArray(source.questions)) return source
  return { ...source, questions: eachReadable(QuestionSchema)(source.questions) }
}

export const helpdeskOperations = {
  'helpdesk-question-index': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`helpdesk/questions`), { timeout: questionIndexTimeoutMs }).then(
      pageIn('helpdesk-questions', HelpdeskQuestionsSchema, withReadableQuestions),
    ),

  'helpdesk-answer-by-id': ({ sourceTagOrId, questionId, body, ...user }: Asked) =>
    request('POST', belowOrgUser(user, path`helpdesk/answer/${sourceTagOrId}/${questionId}`), { body }).then(
      one(HelpdeskAnswerSchema),
    ),
}
