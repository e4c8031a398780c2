import { expect, test } from 'vitest'
import { anId, orgId } from '../../../test/support/records'
import { parse } from '../schema'
import { HelpdeskQuestionsSchema, QuestionParameterSchema } from './questions'

test.each([
  ['boolean', 't', { ok: true, value: { data: true } }],
  ['boolean', null, { ok: true, value: { data: false } }],
  ['boolean', 'yes', { ok: false, problems: ['data: Illegal value for KindOfBoolean: yes'] }],
  ['boolean', { toString: 1 }, { ok: false }],
  ['list', [{ id: 0 }], { ok: true }],
  ['list', [{ id: null }], { ok: false }],
  ['date', '2024-03-05', { ok: true }],
  ['number', 7, { ok: true }],
  ['colour', 'red', { ok: false }],
])('a %s parameter with the data %o', (parameter_kind, data, expected) => {
  const parameter = { parameter_id: 'p', parameter_name: 'P', mandatory: true, visible: true, parameter_kind, data }
  expect(parse(QuestionParameterSchema, parameter)).toMatchObject(expected)
})

test('the questions count whatever the configuration of their source holds', () => {
  const source = { org_id: orgId, id: anId(1), tag: 'hr', api_type: 'a', description: '', order_by: null }
  const reply = { 'helpdesk-questions': [{ 'helpdesk-source': { ...source, api_config: null }, questions: [] }] }
  expect(parse(HelpdeskQuestionsSchema, reply).ok).toBe(true)
})
