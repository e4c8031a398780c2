import { expect, test } from 'vitest'
import { annId, anOrgUser, orgId } from '../../test/support/records'
import { startStory } from '../../test/support/story'
import { getState } from '../core/store'
import { read } from '../core/subscriptions'
import type { OrgUserChange } from '../model/people/orgUserChange'

const ids = { org_id: orgId, user_id: annId }

function startChanging() {
  const story = startStory()
  const change = (changes: OrgUserChange, isByAdmin?: true) =>
    story.send('mg-webui.views.profile/update-profile', { ...ids, ...changes }, isByAdmin ? { isByAdmin } : {})
  return { ...story, change }
}

test('a record is saved by one request at a time, and the next holds what was changed meanwhile', () => {
  const { take, change } = startChanging()
  change({ username: 'annie', tz: 'Europe/Oslo' })
  change({ username: 'annie', profile_text: 'Purser' })
  change({ profile_text: 'Purser since 2019' })
  const first = take('upsert-org-user')
  expect(() => take('upsert-org-user')).toThrow()
  first.answer(anOrgUser({ username: 'annie', name: 'Ann Lee' }))
  const second = take('upsert-org-user')
  expect(second.params.orgUser).toEqual({ ...ids, profile_text: 'Purser since 2019' })
  expect(read('auth-org-user-profile')?.name).toBe('Ann Lee')

  change({ username: 'ann' })
  second.fail()
  expect(take('upsert-org-user').params.orgUser).toEqual({ ...ids, username: 'ann' })
  expect(getState().warnings).toHaveLength(1)
})

test('what was changed there and back by different screens ends as it was last wanted', () => {
  const { take, change } = startChanging()
  change({ name: 'Ann' })
  change({ name: 'A. Archer' }, true)
  change({ name: 'Ann' })
  take('upsert-org-user').answer(anOrgUser({ name: 'Ann' }))
  take('upsert-any-org-user-in-org').answer(anOrgUser({ name: 'A. Archer' }))
  expect(take('upsert-org-user').params.orgUser).toEqual({ ...ids, name: 'Ann' })
})

test('a field that holds several settings keeps those that another device or an administrator has changed', () => {
  const { take, change } = startChanging()
  change({ feature: { 'f/wide-browser-view': true }, mute: { 'auto-tolk': true } })
  take('get-org-users-in-org').answer([anOrgUser({ feature: new Set(['bco']), mute: { poll: true } })])
  const request = take('upsert-org-user')
  const feature = new Set(['bco', 'f/wide-browser-view'])
  expect(request.params.orgUser).toEqual({ ...ids, feature, mute: { poll: true, 'auto-tolk': true } })

  change({ feature: { 'f/wide-browser-view': false } })
  request.answer(anOrgUser({ feature }))
  expect(take('upsert-org-user').params.orgUser).toEqual({ ...ids, feature: new Set(['bco']) })
})
