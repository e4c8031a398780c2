import { expect, test } from 'vitest'
import { describeError, type ErrorDesc } from './errorDesc'

const error = Object.assign(new Error('disk full'), { data: { free: 0 } })

test.each<[string, Parameters<typeof describeError>, Partial<ErrorDesc>]>([
  ['an error', [error], { error, message: 'disk full', data: { free: 0 } }],
  ['an error in context', [error, 'not saved', { file: 'a' }], { error, message: 'not saved', data: { file: 'a' } }],
  ['a text', ['no camera'], { message: 'no camera' }],
  ['a text with data', ['no camera', undefined, 0], { message: 'no camera', data: { value: 0 } }],
  ['a list', [[1, 2]], { data: { value: [1, 2] } }],
  ['a code with a message', [{ code: 3 }, 'not saved'], { error: { code: 3 }, message: 'not saved' }],
  ['nothing', [null], { error: expect.any(Error), message: 'errdesc: no data given!' }],
])('describing %s', (_, inputs, fields) => {
  expect(describeError(...inputs)).toEqual({ kind: 'error-desc', causes: [], ...fields })
})

test('describing again keeps the error, and the earlier descriptions newest first', () => {
  const first = describeError(error)
  const second = describeError(first, 'not saved')
  expect(describeError(second)).toBe(second)
  expect(describeError(second, 'not sent')).toMatchObject({ error, message: 'not sent', causes: [second, first] })
  expect(second.data).toBeUndefined()
})
