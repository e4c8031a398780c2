// The questions that an org's helpdesk offers, and their answers.
import {
  type HelpdeskAnswerRequest,
  HelpdeskAnswerSchema,
  HelpdeskQuestionsSchema,
} from '../../model/helpdesk/questions'
import { path } from '../address'
import { one, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

/** The service collects the questions from other people's systems while the request waits. */
const questionIndexTimeoutMs = 35_000

type Asked = OfOrgUser & { sourceTagOrId: string; questionId: string; body: HelpdeskAnswerRequest }

export const helpdeskOperations = {
  'helpdesk-question-index': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`helpdesk/questions`), { timeout: questionIndexTimeoutMs }).then(
      pageIn('helpdesk-questions', HelpdeskQuestionsSchema),
    ),

  'helpdesk-answer-by-id': ({ sourceTagOrId, questionId, body, ...user }: Asked) =>
    request('POST', belowOrgUser(user, path`helpdesk/answer/${sourceTagOrId}/${questionId}`), { body }).then(
      one(HelpdeskAnswerSchema),
    ),
}
