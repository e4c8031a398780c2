import { expect, test, vi } from 'vitest'
import { startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'

test('a snooze ends at the next full hour, moves by hours but never into the past, and is extended from now once over', () => {
  const { send } = startStory()
  const getEnd = () => read('auth-org-user-profile')?.snooze_until?.toISOString().slice(11, 16)
  const move = (hours: number) => {
    send('mg-webui.views.manage-notifications/add-snooze-hours', hours)
    return getEnd()
  }
  vi.setSystemTime('2024-03-05T10:20:00Z')
  send('mg-webui.views.manage-notifications/toggle-snooze')
  expect([getEnd(), move(-1), move(1), move(-1)]).toEqual(['11:00', '11:00', '12:00', '11:00'])
  vi.setSystemTime('2024-03-05T15:40:00Z')
  expect([move(-1), move(1)]).toEqual(['11:00', '16:40'])
  send('mg-webui.views.manage-notifications/toggle-snooze')
  expect(getEnd()).toBeUndefined()
})
