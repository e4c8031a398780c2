import { expect, test } from 'vitest'
import { annId, anOrgUser, orgId } from '../../../test/support/records'
import { answerRefresh, aSignedInState, type Story, startStory } from '../../../test/support/story'
import type { AppEvent } from '../../core/events'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import { withBranch } from '../../core/values'
import type { Weekday } from '../../model/people/doNotDisturb'
import type { OrgUser } from '../../model/people/orgUser'

const events = 'mg-webui.views.manage-notifications'
const getDays = () => [...(read('auth-org-user-profile')?.dnd_spec?.days ?? [])].join()

function change({ send }: Story, ...event: AppEvent) {
  send(...event)
  send('do-not-disturb/save-profile')
}

/** The first of several saves in a row asks what the service has. */
function acceptSave({ take }: Story, stored?: Partial<OrgUser>) {
  if (stored) take('get-org-users-in-org').answer([anOrgUser(stored)])
  const { params, answer } = take('upsert-org-user')
  answer(anOrgUser(params.orgUser as OrgUser))
  return params.orgUser
}

test('selected hours begin as office hours in the zone of the device, and outlast a spell of "never"', () => {
  const story = startStory(withBranch(aSignedInState(), 'platform', { tz: 'Asia/Calcutta' }))
  story.send(`${events}/toggle-selected-hours`)
  story.send(`${events}/set-hour`, 'end-hour', 24)
  story.send(`${events}/toggle-dnd`, true)
  expect(read('auth-org-user-profile')).toMatchObject({ dnd_flag: true, dnd_spec: { 'enabled?': false } })
  change(story, `${events}/toggle-selected-hours`)
  expect(acceptSave(story, {})).toMatchObject({
    tz: 'Asia/Kolkata',
    dnd_flag: null,
    dnd_spec: { 'enabled?': true, 'start-hour': 9, 'end-hour': 24 },
  })
  expect([getDays(), read('do-not-disturb/dirty?')]).toEqual(['mon,tue,wed,thu,fri', true])
})

test('changes made during a save are not undone by its reply, and follow in one further save', () => {
  const story = startStory()
  change(story, `${events}/toggle-selected-hours`)
  change(story, `${events}/toggle-day`, 'mon')
  change(story, `${events}/toggle-day`, 'sat')
  acceptSave(story, {})
  expect(getDays()).toBe('tue,wed,thu,fri,sat')
  expect(acceptSave(story).dnd_spec?.days).toEqual(new Set(['tue', 'wed', 'thu', 'fri', 'sat']))
})

test('days that are switched off while the app refreshes stay off, but not if that could not be saved', () => {
  const days = { 'enabled?': true, 'start-hour': 9, 'end-hour': 17 }
  const story = startStory()
  const toggle = (day: Weekday) => change(story, `${events}/toggle-day`, day)
  const weekend = anOrgUser({ dnd_spec: { ...days, days: new Set(['sat', 'sun']) } })
  const sunday = anOrgUser({ dnd_spec: { ...days, days: new Set(['sun']) } })
  story.send('rx-org-users-in-org', orgId, [weekend])
  toggle('sat')
  answerRefresh(story, weekend)
  expect(getDays()).toBe('sun')
  acceptSave(story, weekend)

  // Without a day, the schedule waits for another one.
  toggle('sun')
  answerRefresh(story, sunday)
  expect(getDays()).toBe('')
  toggle('mon')
  story.take('get-org-users-in-org').fail()
  expect(getDays()).toBe('mon')
  answerRefresh(story, sunday)
  expect(getDays()).toBe('sun')
})

test('a day that is switched off and on again while the app refreshes stays on', () => {
  const story = startStory()
  const days = new Set(['mon', 'tue'] as const)
  const stored = anOrgUser({ dnd_spec: { 'enabled?': true, 'start-hour': 9, 'end-hour': 17, days } })
  story.send('rx-org-users-in-org', orgId, [stored])
  for (let taps = 2; taps > 0; taps--) change(story, `${events}/toggle-day`, 'mon')
  answerRefresh(story, stored)
  expect(acceptSave(story, stored).dnd_spec?.days).toEqual(new Set(['tue']))
  expect(getDays()).toBe('tue,mon')
  expect(acceptSave(story).dnd_spec?.days).toEqual(days)
})

test('a schedule without a day is never sent, not even along with another setting', () => {
  const story = startStory()
  story.send(`${events}/toggle-selected-hours`)
  for (const day of ['mon', 'tue', 'wed', 'thu'] as const) story.send(`${events}/toggle-day`, day)
  change(story, `${events}/toggle-day`, 'fri')
  expect(() => story.take('upsert-org-user')).toThrow()
  story.send(`${events}/save-settings`)
  expect(acceptSave(story)).not.toHaveProperty('dnd_spec')
  expect(read('auth-org-user-profile')?.dnd_spec?.days).toEqual(new Set())
})

test('hours that another device has set are kept when a day is changed here', () => {
  const hours = { 'enabled?': true, 'start-hour': 8, 'end-hour': 16 }
  const story = startStory()
  story.send('rx-org-users-in-org', orgId, [anOrgUser({ dnd_spec: { ...hours, days: new Set(['mon', 'tue']) } })])
  change(story, `${events}/toggle-day`, 'mon')
  const stored = { 'enabled?': true, 'start-hour': 6, 'end-hour': 14, days: new Set(['mon', 'tue'] as const) }
  expect(acceptSave(story, { dnd_spec: stored })).toEqual({
    org_id: orgId,
    user_id: annId,
    dnd_spec: { ...stored, days: new Set(['tue']) },
  })
})

test('a failed save says so, and its values go with the next one', () => {
  const story = startStory()
  change(story, `${events}/toggle-dnd`, true)
  story.take('get-org-users-in-org').fail()
  expect(getState().warnings).toMatchObject([{ message: 'Settings not saved. Try again later.' }])
  change(story, `${events}/set-timezone`, 'Europe/Berlin')
  expect(acceptSave(story, {})).toMatchObject({ dnd_flag: true, tz: 'Europe/Berlin' })
})
