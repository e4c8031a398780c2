// The questions that an org's helpdesk sources offer, and their answers. The sources are other people's systems, so
// ids may be of any type and a yes has many spellings.
import * as v from 'valibot'
import { boolean, type Infer, mapOf, record, type Schema, scalar, string, variantBy } from '../schema'
import { HelpdeskApiSourceSchema, HelpdeskSourceDescriptionSchema } from './source'

const anyId = scalar('non-nil?', (input) => input ?? undefined)

/** An id or a value of any type, as it is compared, shown and put into an address. */
export function toText(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value)
}

const spellingsOfYes: unknown[] = [1, 't', 'true', true, '1']
const spellingsOfNo: unknown[] = [null, 0, '', 'f', 'false', false, '0']

function parseKindOfBoolean(value: unknown): boolean | undefined {
  return spellingsOfYes.includes(value) || (spellingsOfNo.includes(value) ? false : undefined)
}

const kindOfBoolean = v.pipe(
  v.unknown(),
  v.check(
    (value) => parseKindOfBoolean(value) !== undefined,
    ({ input }) => `Illegal value for KindOfBoolean: ${toText(input)}`,
  ),
  v.transform((value) => parseKindOfBoolean(value) === true),
)

export const ListOptionSchema = record({
  id: anyId,
  name: v.nullish(string),
  display_name: v.nullish(string),
  children: v.nullish(v.array(v.unknown())),
})
export type ListOption = Infer<typeof ListOptionSchema>

// @__NO_SIDE_EFFECTS__
function parameterOf<const Kind extends string, Data extends Schema>(kind: Kind, data: Data) {
  return record({
    parameter_id: string,
    parameter_kind: v.literal(kind),
    parameter_name: string,
    mandatory: boolean,
    visible: boolean,
    hint: v.nullish(string),
    data,
  })
}

export const QuestionParameterSchema = variantBy('parameter_kind', {
  list: parameterOf('list', v.array(ListOptionSchema)),
  boolean: parameterOf('boolean', kindOfBoolean),
  text: parameterOf('text', v.optional(v.unknown())),
  date: parameterOf('date', v.optional(v.unknown())),
  number: parameterOf('number', v.optional(v.unknown())),
  hierarchy: parameterOf('hierarchy', v.array(v.unknown())),
})
export type QuestionParameter = Infer<typeof QuestionParameterSchema>

export const QuestionSchema = record({
  id: anyId,
  description: string,
  name: string,
  action: string,
  url: v.nullish(string),
  /** The ids of the questions above it, joined by "/", the parent last. A root has none. */
  ancestry: v.nullish(string),
  order: v.nullish(v.number()),
  question_parameters: v.array(QuestionParameterSchema),
})
export type Question = Infer<typeof QuestionSchema>

export const HelpdeskQuestionsSchema = record({
  'helpdesk-questions': v.array(
    record({ 'helpdesk-source': HelpdeskSourceDescriptionSchema, questions: v.array(QuestionSchema) }),
  ),
})
export type HelpdeskQuestions = Infer<typeof HelpdeskQuestionsSchema>

const QuestionParamsSchema = mapOf(string, v.unknown())

export const AnswerSchema = record({
  id: anyId,
  name: v.optional(string),
  skip: v.optional(boolean),
  template: v.nullish(string),
  text: v.nullish(string),
})
export type Answer = Infer<typeof AnswerSchema>

export const HelpdeskAnswerSchema = record({
  'helpdesk-source': HelpdeskApiSourceSchema,
  'question-id': anyId,
  'question-params': QuestionParamsSchema,
  answer: AnswerSchema,
})
export type HelpdeskAnswer = Infer<typeof HelpdeskAnswerSchema>

const answeringActions = ['post', 'get', 'static'] as const

export function isAnswerable(question: Question): question is Question & Pick<HelpdeskAnswerRequest, 'action'> {
  return answeringActions.some((action) => action === question.action)
}

export const HelpdeskAnswerRequestSchema = record({
  'question-params': QuestionParamsSchema,
  action: v.picklist(answeringActions),
  url: v.nullish(string),
})
export type HelpdeskAnswerRequest = Infer<typeof HelpdeskAnswerRequestSchema>
