import { expect, test } from 'vitest'
import { parse } from '../schema'
import { QuestionParameterSchema } from './questions'

test.each([
  ['boolean', 't', { ok: true, value: { data: true } }],
  ['boolean', null, { ok: true, value: { data: false } }],
  ['boolean', 'yes', { ok: false, problems: ['data: Illegal value for KindOfBoolean: yes'] }],
  ['list', [{ id: 0 }], { ok: true }],
  ['list', [{ id: null }], { ok: false }],
  ['date', '2024-03-05', { ok: false }],
])('a %s parameter with the data %o', (parameter_kind, data, expected) => {
  const parameter = { parameter_id: 'p', parameter_name: 'P', mandatory: true, visible: true, parameter_kind, data }
  expect(parse(QuestionParameterSchema, parameter)).toMatchObject(expected)
})
