// The helpdesk: its questions by source, the way taken through them, and the answer.
import * as v from 'valibot'
import { QuestionSchema } from '../../model/helpdesk/questions'
import { anyMap, boolean, closedRecord, type Infer, integer, keyword, mapOf, string } from '../../model/schema'
import { question } from '../spelling'

export const HelpdeskViewSchema = closedRecord({
  questions: mapOf(string, closedRecord({ source: v.unknown(), indexById: mapOf(integer, QuestionSchema) })),
  reloadingIndex: question(boolean),
  requestInProgress: question(boolean),
  fileIoInProgress: question(boolean),
  /** Each step is an id and a view. */
  path: v.array(v.strictTuple([v.unknown(), keyword])),
  answer: v.nullable(anyMap),
  error: v.optional(v.unknown()),
  currentParams: anyMap,
})

export const defaultHelpdeskView: Infer<typeof HelpdeskViewSchema> = {
  questions: {},
  reloadingIndex: false,
  requestInProgress: false,
  fileIoInProgress: false,
  path: [],
  answer: null,
  currentParams: {},
}
