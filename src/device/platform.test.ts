import { afterEach, expect, test, vi } from 'vitest'
import { getPlatform, isMinVersionOk, isMobile, whenDeviceIsReady } from './platform'
import { findApiKey } from './signInLinks.effects'

afterEach(() => void vi.useRealTimers().unstubAllGlobals())

test.each([
  ['?api_key=b&api-key=a%2B', 'a+'],
  ['?api_key=a&api_key=b', 'b'],
  ['?api-key=&api_key=b', ''],
  ['?token=a', undefined],
])('the token of %s is %s', (query, token) => expect(findApiKey(query)).toBe(token))

test.each([
  ['top', undefined, 'browser', false, true],
  ['framed', { platform: 'iOS' }, 'iframe', false, true],
  ['top', { platform: 'iOS', version: '7.0' }, 'iOS', true, true],
  ['top', { platform: 'Android', version: '7.1.2' }, 'Android', true, false],
  ['top', { platform: 'android', version: '10' }, 'android', true, true],
  ['top', { platform: 'Android' }, 'Android', true, true],
  ['none', {}, 'node', false, true],
])('a %s page with the device %o', (frame, device, platform, mobile, isRecentEnough) => {
  const page = { parent: {} }
  if (frame === 'top') page.parent = page
  vi.stubGlobal('window', frame === 'none' ? undefined : page)
  vi.stubGlobal('device', device)
  expect([getPlatform(), isMobile(), isMinVersionOk({ android: '8.0' })]).toEqual([platform, mobile, isRecentEnough])
})

test('a start waits until a slow bridge can name the device', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('document', new EventTarget())
  vi.stubGlobal('device', {})
  const ready = whenDeviceIsReady().then(getPlatform)
  await vi.advanceTimersByTimeAsync(1000)
  vi.stubGlobal('device', { platform: 'iOS' })
  await vi.advanceTimersByTimeAsync(100)
  expect(await ready).toBe('iOS')
})
