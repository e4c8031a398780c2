// The questions that an org's helpdesk offers, and their answers.
import {
  type HelpdeskAnswerRequest,
  HelpdeskAnswerSchema,
  HelpdeskQuestionsSchema,
  QuestionSchema,
} from '../../model/helpdesk/questions'
import { findField } from '../../model/schema'
import { path } from '../address'
import { eachReadable, one, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

/** The service collects the questions from other people's systems while the request waits. */
const questionIndexTimeoutMs = 35_000

type Asked = OfOrgUser & { sourceTagOrId: string; questionId: string; body: HelpdeskAnswerRequest }

const questionIndex = pageIn('helpdesk-questions', HelpdeskQuestionsSchema)

/** A question that cannot be read must not hide the others of its source. */
function withReadableQuestions(source: unknown): unknown {
  const questions = findField(source, 'questions')
  return Array.isArray(questions)
    ? { ...(source as object), questions: eachReadable(QuestionSchema)(questions) }
    : source
}

export const helpdeskOperations = {
  'helpdesk-question-index': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`helpdesk/questions`), { timeout: questionIndexTimeoutMs }).then((reply) => {
      const sources = findField(reply, 'helpdesk-questions')
      return questionIndex(
        Array.isArray(sources) ? { 'helpdesk-questions': sources.map(withReadableQuestions) } : reply,
      )
    }),

  'helpdesk-answer-by-id': ({ sourceTagOrId, questionId, body, ...user }: Asked) =>
    request('POST', belowOrgUser(user, path`helpdesk/answer/${sourceTagOrId}/${questionId}`), { body }).then(
      one(HelpdeskAnswerSchema),
    ),
}
