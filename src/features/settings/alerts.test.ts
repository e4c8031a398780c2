import { expect, test, vi } from 'vitest'
import { startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'
import { formatHourAndDate, formatHourBriefly } from '../../model/dates'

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

test.each([
  ['2023-01-02T12:00', '12pm today', '12pm'],
  ['2023-01-02T17:30', '5:30pm today', '5:30pm'],
  ['2023-01-03T00:00', '12am Tuesday 3 Jan 2023', '12am Tue'],
  ['2023-01-13T17:00', '5pm Friday 13 Jan 2023', '5pm 13/1'],
  ['2023-01-01T09:00', '9am Sunday 1 Jan 2023', '9am 1/1'],
])('on 2 January a snooze until %s reads "%s" and "%s"', (end, long, short) => {
  const times = [new Date(end), new Date('2023-01-02T10:00')] as const
  expect([formatHourAndDate(...times), formatHourBriefly(...times)]).toEqual([long, short])
})
