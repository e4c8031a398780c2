// The questions that an org's helpdesk sources offer, and their answers. The sources are other people's systems, so
// ids may be of any type and a yes has many spellings.
import * as v from 'valibot'
import { boolean, type Infer, mapOf, record, type Schema, scalar, string, variantBy } from '../schema'
import { HelpdeskApiSourceSchema, HelpdeskSourceDescriptionSchema } from './source'

const anyId = scalar('non-nil?', (input) => input ?? undefined)

const spellingsOfYes: unknown[] = [1, 't', 'true', true, '1']
const spellingsOfNo: unknown[] = [null, 0, '', 'f', 'false', false, '0']

export function parseKindOfBoolean(value: unknown): boolean | undefined {
  return spellingsOfYes.includes(value) || (spellingsOfNo.includes(value) ? false : undefined)
}

const kindOfBoolean = v.pipe(
  v.unknown(),
  v.check(
    (value) => parseKindOfBoolean(value) !== undefined,
    ({ input }) => `Illegal value for KindOfBoolean: ${typeof input === 'string' ? input : JSON.stringify(input)}`,
  ),
  v.transform((value) => parseKindOfBoolean(value) === true),
)

const ListOptionSchema = record({
  id: anyId,
  name: v.optional(string),
  display_name: v.optional(string),
  children: v.optional(v.array(v.unknown())),
})

// @__NO_SIDE_EFFECTS__
function parameterOf<const Kind extends string, Data extends Schema>(kind: Kind, data: Data) {
  return record({
    parameter_id: string,
    parameter_kind: v.literal(kind),
    parameter_name: string,
    mandatory: boolean,
    visible: boolean,
    data,
  })
}

export const QuestionParameterSchema = variantBy('parameter_kind', {
  list: parameterOf('list', v.array(ListOptionSchema)),
  boolean: parameterOf('boolean', kindOfBoolean),
  text: parameterOf('text', v.unknown()),
  hierarchy: parameterOf('hierarchy', v.array(v.unknown())),
})
export type QuestionParameter = Infer<typeof QuestionParameterSchema>

export const QuestionSchema = record({
  id: anyId,
  description: string,
  name: string,
  action: string,
  url: v.nullable(string),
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

export const HelpdeskAnswerSchema = record({
  'helpdesk-source': HelpdeskApiSourceSchema,
  'question-id': anyId,
  'question-params': QuestionParamsSchema,
  answer: record({
    id: anyId,
    name: string,
    skip: v.optional(boolean),
    template: v.optional(string),
    text: v.optional(string),
  }),
})
export type HelpdeskAnswer = Infer<typeof HelpdeskAnswerSchema>

export const HelpdeskAnswerRequestSchema = record({
  'question-params': QuestionParamsSchema,
  action: v.picklist(['post', 'get', 'static']),
  url: v.optional(string),
})
export type HelpdeskAnswerRequest = Infer<typeof HelpdeskAnswerRequestSchema>
