// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { simulateDevice } from '../../test/support/device/inStory'
import type { DeviceSettings } from '../../test/support/device/simulator'
import { anAuthToken, anId, annId, orgId } from '../../test/support/records'
import { startStory } from '../../test/support/story'
import { drainQueue } from '../core/events'
import { getState } from '../core/store'

async function startPush(settings: DeviceSettings) {
  const story = startStory()
  const device = simulateDevice(settings)
  story.send('init-platform-features')
  await vi.advanceTimersByTimeAsync(100)
  const getCalls = (method: string) => (device.calls.push ?? []).filter(([name]) => name === method)
  return { ...story, device, getArguments: (method: string) => getCalls(method).map(([, first]) => first) }
}

test.each([
  ['Android', '7.1', 'drawable/push_icon', 5],
  ['Android', '9', 'mipmap/ic_launcher_foreground', 5],
  ['iOS', '7', 'mipmap/ic_launcher_foreground', 0],
])('%s %s gets its icon, and the channels that it lacks', async (platform, version, icon, created) => {
  const { getArguments, send } = await startPush({
    facts: { platform, version },
    channels: ['mentions'],
    pushToken: null,
  })
  send('init-platform-features')
  await vi.advanceTimersByTimeAsync(100)
  expect(getArguments('createChannel')).toHaveLength(created)
  expect(getArguments('init')).toMatchObject([{ android: { icon } }])
})

test('a new token goes to the service once', async () => {
  const { take, device } = await startPush({ pushToken: 'first' })
  const call = take('retrieve-user')
  expect(call.params.deviceToken).toBe('first')
  call.answer(anAuthToken({ 'has-device-token': true }))
  expect(getState().user.authUser?.['has-device-token']).toBe(true)

  for (const registrationId of ['first', 'second']) device.fire('push-registration', { registrationId })
  drainQueue()
  expect(take('retrieve-user').params.deviceToken).toBe('second')
})

test('the badge counts conversations and announcements only, also after a count is cleared', async () => {
  const { send, take, getArguments } = await startPush({ pushToken: null })
  const counts = ['conversation', 'announcement', 'news-post'].map((object_type, i) => ({
    user_id: annId,
    org_id: orgId,
    object_type,
    object_id: anId(i),
    notification_count: 10 ** i,
  }))
  send('rx-auth-user-notification-counts', {}, counts)
  send('clear-auth-user-notification-count', orgId, 'conversation', anId(0))
  take('clear-auth-user-notification-count')
  expect(getArguments('setBadgeNumber')).toEqual([11, 10])
})
