// The values that go with a question: those that its form starts with, and those that are sent.
import * as v from 'valibot'
import { toLabel } from '../text/display'
import { type ListOption, ListOptionSchema, type Question, type QuestionParameter, toText } from './questions'

/** By parameter id, and the id of the form under `form_id`. */
export type ParameterValues = Readonly<Record<string, unknown>>

/** The reply's check does not look into a hierarchy, so what is no option is left out here. */
export function toOptions(items: unknown[] | null | undefined): ListOption[] {
  return (items ?? []).filter((item) => v.is(ListOptionSchema, item)) as ListOption[]
}

export function getOptionLabel({ id, name, display_name }: ListOption): string {
  return toLabel(display_name ?? name ?? toText(id)) ?? ''
}

export function getVisibleParameters(question: Question): QuestionParameter[] {
  return question.question_parameters.filter(({ visible }) => visible)
}

function getRequiredParameters(question: Question): QuestionParameter[] {
  return getVisibleParameters(question).filter(({ mandatory }) => mandatory)
}

function findSoleOption({ parameter_kind: kind, data }: QuestionParameter): ListOption | undefined {
  if (kind !== 'list' && kind !== 'hierarchy') return undefined
  const [option, other] = toOptions(data)
  return other || (kind === 'hierarchy' && option?.children?.length) ? undefined : option
}

/** A required choice among one option is made already. */
export function getDefaultValues(question: Question): ParameterValues {
  return Object.fromEntries(
    getRequiredParameters(question).flatMap((parameter) => {
      const option = findSoleOption(parameter)
      return option ? [[parameter.parameter_id, option.id]] : []
    }),
  )
}

export function hasRequiredValues(question: Question, values: ParameterValues): boolean {
  return getRequiredParameters(question).every(({ parameter_id }) => Object.hasOwn(values, parameter_id))
}

function getHiddenValue({ parameter_kind: kind, data }: QuestionParameter): unknown {
  return (kind === 'list' || kind === 'hierarchy' ? toOptions(data)[0]?.id : data) ?? null
}

/** `entered` may still hold what was typed into the form of another question. Such values are not sent. */
export function getValuesToSend(question: Question, entered: ParameterValues): ParameterValues {
  const ownIds = ['form_id', ...getVisibleParameters(question).map(({ parameter_id }) => parameter_id)]
  const hidden = question.question_parameters.filter(({ visible }) => !visible)
  return Object.fromEntries([
    ...hidden.map((parameter) => [parameter.parameter_id, getHiddenValue(parameter)]),
    ...Object.entries(entered).filter(([id]) => ownIds.includes(id)),
  ])
}
