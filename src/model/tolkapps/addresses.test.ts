import { expect, it } from 'vitest'
import { anId } from '../../../test/support/records'
import { findTolkappId } from './addresses'

const host = 'https://apps.example.org'

it.each([
  [host, '', true],
  [host, '/rota', true],
  [host, '?week=2', true],
  [host, ':8443/rota', true],
  [host, '.evil.example/rota', false],
  [host, 'anic/rota', false],
  [host, '@evil.example', false],
  [host, ':1@evil.example', false],
  [`${host}/`, 'rota', true],
  [`${host}/rota`, '-2', true],
])('the prefix %s followed by %j is a link to the app: %s', (prefix, rest, isApp) => {
  const org = { org_app_url_prefixes: { [prefix]: anId(1) } }
  expect(findTolkappId(org, prefix + rest)).toBe(isApp ? anId(1) : undefined)
})
