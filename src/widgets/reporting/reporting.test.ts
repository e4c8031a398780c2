import { expect, test } from 'vitest'
import { benId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { dispatch, onEffect } from '../../core/events'

test('flagged content is reported once the user agrees, and the user hears whether the report arrived', () => {
  const { send, take } = startStory()
  const said: string[] = []
  onEffect('nativeAlert', ({ title }) => said.push(title))
  onEffect('nativeConfirm', ({ labels, ok }) => {
    said.push(labels.confirm)
    dispatch(...ok)
  })
  const flag = () =>
    send('mg-webui.util.effects/flag-content-confirmation-dialog', {
      title: 'Flag',
      description: 'Report this?',
      ok: ['report-content', 'user', orgId, benId],
    })

  flag()
  take('report-content').fail()
  flag()
  const call = take('report-content')
  expect(call.params).toEqual({ tag: 'user', 'org-id': orgId, 'element-id': benId })
  call.answer(null)
  expect(said).toEqual(['Report', 'Communication Failure', 'Report', 'Content Reported'])
})
