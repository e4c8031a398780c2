import { expect, test } from 'vitest'
import { computeEnv } from './environment'

test.each([
  ['https://api.test', 'https://app.test', false, 'https://api.test/api', 'wss://api.test/api'],
  ['http://api.test:8080/', 'https://app.test', false, 'http://api.test:8080/api', 'ws://api.test:8080/api'],
  ['api.test:9000:9100', 'https://app.test', false, 'https://api.test:9000/api', 'wss://api.test:9000/api'],
  ['', 'file:///index.html', true, 'http://localhost:8080/api', 'ws://localhost:8080/api'],
  ['', 'http://localhost:12344', false, 'https://dev.test/api', 'wss://dev.test/api'],
  ['', 'http://localhost:3000', false, 'http://localhost:8080/api', 'ws://localhost:8080/api'],
  ['', 'https://app.test', true, 'https://dev.test/api', 'wss://dev.test/api'],
])('the setting "%s" on the page %s', (apiUrl, page, isDevelopment, apiUrlBase, apiWsUrlBase) => {
  expect(computeEnv({ apiUrl, devApiHost: 'dev.test', isDevelopment, page: new URL(page) })).toEqual({
    apiUrlBase,
    apiWsUrlBase,
  })
})
