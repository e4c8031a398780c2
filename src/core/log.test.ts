import { expect, test } from 'vitest'
import { hideFromLog, log, setLogWriter } from './log'

hideFromLog('known-s3cret')

test.each([
  ['a field', ['event', { user: { id: 'ann', token: 's3cret' } }]],
  ['a password', [{ id: 'ann', password: 's3cret' }]],
  ['a push token', new Set([{ id: 'ann', 'device-token': 's3cret' }])],
  ['an address', 'ws://host/api/messages/ann?api_key=s3cret&x=1'],
  ['a cut-off reply', '{"id": "ann", "token": "s3cret'],
  ['the query of an address', 'https://host/ann/search?q=s3cret&limit=5'],
  ['what somebody wrote', { author: 'ann', body: 's3cret', details: [{ message_body: 's3cret' }] }],
  ['an error', new Error('ann sent Token known-s3cret')],
])('no secret reaches the log in %s', (_, part) => {
  let written = ''
  setLogWriter((_, parts) => {
    written = JSON.stringify(parts)
  })
  log.warn(part)
  expect(written).toContain('ann')
  expect(written).not.toContain('s3cret')
})
