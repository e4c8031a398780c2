import { expect, onTestFinished, test } from 'vitest'
import { anId, annId, anOrgUser, benId, orgId } from '../../../test/support/records'
import { aSignedInState, restartStory, type Story, startStory } from '../../../test/support/story'
import { type AppEvent, onEffect } from '../../core/events'
import { setLogLevel, setLogWriter } from '../../core/log'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { OrgUser } from '../../model/people/orgUser'
import { permissionKeys } from '../../model/permissions/keys'
import type { FieldKey } from './fields'

const getEditor = () => read('mg-webui.views.profile/edit-profile-view')
const isSaving = () => read('profile/is-saving?')
const ben = anOrgUser({ user_id: benId, name: 'Ben Baker', staff_uid: '17', profile_text: ' ' })

function startEditing(own: Partial<OrgUser> = {}): Story {
  const story = startStory(aSignedInState([anOrgUser(own)]))
  story.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, annId)
  return story
}

function type(story: Story, key: FieldKey, text: string, ending: 'done' | 'cancel' | null = 'done') {
  story.send('mg-webui.views.directory.org-user.edit-profile/edit-field!', key)
  story.send('mg-webui.views.profile/assoc-profile', { [key]: text })
  if (ending) story.send(`mg-webui.views.directory.org-user.edit-profile/edit-field-${ending}`)
}

test("a save's reply reaches both own records, and does not undo what was typed since", () => {
  const story = startEditing()
  type(story, 'name', ' Ann Lee ')
  type(story, 'profile_text', 'Still typing', null)
  story.take('upsert-org-user').answer(anOrgUser({ name: 'Ann Lee' }))
  expect(getEditor()?.profile).toMatchObject({ name: 'Ann Lee', profile_text: 'Still typing' })
  expect([read('auth-org-user')?.name, read('auth-org-user-profile')?.name]).toEqual(['Ann Lee', 'Ann Lee'])
})

test('a save holds only what was changed in the editor, also after a restart', () => {
  const story = startEditing({ name: 'Ann Archer' })
  story.send('rx-org-users-in-org', orgId, [anOrgUser({ name: 'Ann Lee' })])
  type(story, 'profile_text', 'Purser')
  const ids = { org_id: orgId, user_id: annId }
  expect(story.take('upsert-org-user').params.orgUser).toEqual({ ...ids, profile_text: 'Purser' })

  const restarted = restartStory()
  restarted.send('rx-org-users-in-org', orgId, [anOrgUser({ name: 'Ann Berg' })])
  type(restarted, 'username', 'annie')
  const edits = { username: 'annie', profile_text: 'Purser' }
  expect(restarted.take('upsert-org-user').params.orgUser).toEqual({ ...ids, ...edits })
})

test.each(['is answered', 'fails'])(
  'a name that is corrected before its save %s is sent again, and then all is saved',
  (end) => {
    const story = startEditing({ name: 'Ann' })
    type(story, 'name', 'Ann Wrong')
    const first = story.take('upsert-org-user')
    if (end === 'fails') first.fail()
    type(story, 'name', 'Ann')
    if (end === 'is answered') first.answer(anOrgUser({ name: 'Ann Wrong' }))
    const second = story.take('upsert-org-user')
    expect(second.params.orgUser).toMatchObject({ name: 'Ann' })
    second.answer(anOrgUser({ name: 'Ann' }))
    expect(getEditor()).toMatchObject({ hasFailed: false, profile: { name: 'Ann' } })
  },
)

test("a save of somebody else's profile holds only what was changed too", () => {
  const admin = anOrgUser({ auth_role: new Set([permissionKeys.managerCanUpdateUserProfile]) })
  const story = startStory(aSignedInState([ben, admin]))
  story.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, benId)
  const restarted = restartStory()
  type(restarted, 'username', 'benny')
  const ids = { org_id: orgId, user_id: benId }
  expect(restarted.take('upsert-org-user').params.orgUser).toEqual({ ...ids, username: 'benny' })
})

test('a failed save keeps the text, and Cancel does not turn the managed name into an own one', () => {
  const story = startEditing({ name: null, managed_name: 'A. Archer' })
  type(story, 'username', 'annie')
  story.take('upsert-org-user').fail()
  type(story, 'name', 'Annie', 'cancel')
  expect(getEditor()).toMatchObject({ profile: { name: null, username: 'annie' } })
  expect(isSaving()).toBe(false)
})

test('a mere look at a field saves nothing, unless an earlier text is still to be saved', () => {
  const story = startEditing()
  const look = () => {
    story.send('mg-webui.views.directory.org-user.edit-profile/edit-field!', 'name')
    story.send('mg-webui.views.directory.org-user.edit-profile/edit-field-done')
  }
  look()
  expect(getEditor()).toMatchObject({ hasFailed: false })
  type(story, 'name', 'Ann Lee')
  story.take('upsert-org-user').fail()
  expect(getEditor()).toMatchObject({ hasFailed: true })
  look()
  expect(story.take('upsert-org-user').params.orgUser).toMatchObject({ name: 'Ann Lee' })
})

test.each(['before', 'after'])('what was typed is back when the editor opens again %s its save has ended', (when) => {
  const story = startEditing()
  const reopen = () => {
    story.send('pop-view')
    story.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, annId)
  }
  for (const [text, succeeds] of [
    ['Saved', true],
    ['Refused', false],
  ] as const) {
    type(story, 'profile_text', text)
    const save = story.take('upsert-org-user')
    if (when === 'before') reopen()
    if (succeeds) save.answer(anOrgUser({ profile_text: text }))
    else save.fail()
    if (when === 'after') reopen()
    expect(getEditor()).toMatchObject({ profile: { profile_text: text }, hasFailed: !succeeds })
    expect(isSaving()).toBe(false)
  }
})

test('a save without a reply has worked if the record shows it, unless the text was changed back since', () => {
  const story = startEditing()
  const receive = (text: string) => story.send('rx-org-users-in-org', orgId, [anOrgUser({ profile_text: text })])
  const save = (text: string) => {
    type(story, 'profile_text', text)
    story.take('upsert-org-user').fail()
  }
  save('Wrong')
  save('Right')
  receive('Wrong')
  expect(getEditor()).toMatchObject({ profile: { profile_text: 'Right' }, hasFailed: true })
  receive('Right')
  expect(getEditor()).toMatchObject({ profile: { profile_text: 'Right' }, hasFailed: false })
})

test('a failed change outlasts the app and its editor, and goes for another only after a yes', () => {
  const admin = anOrgUser({ auth_role: new Set([permissionKeys.managerCanUpdateUserProfile]) })
  const before = startStory(aSignedInState([ben, admin]))
  before.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, benId)
  type(before, 'username', 'benny')
  before.take('upsert-org-user').fail()
  before.send('pop-view')

  const story = restartStory()
  const questions: AppEvent[] = []
  onEffect('nativeConfirm', ({ ok }) => questions.push(ok))
  const edit = (userId: string) => story.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, userId)
  edit(benId)
  expect(getEditor()).toMatchObject({ profile: { username: 'benny' }, hasFailed: true })
  story.send('pop-view')
  edit(annId)
  expect(getEditor()?.profile?.user_id).toBe(benId)
  for (const ok of questions) story.send(...ok)
  expect([getEditor()?.profile?.user_id, questions.length]).toEqual([annId, 1])
})

test('a picture is sent once it has been uploaded or removed', () => {
  const story = startEditing({ profile_pic_url: 'old.png' })
  const target = ['edited-profile', orgId] as const
  function getSentPicture(save = () => story.send('profile/save')) {
    save()
    const { params, answer } = story.take('upsert-org-user')
    answer(anOrgUser({ profile_pic_url: 'old.png', ...params.orgUser } as OrgUser))
    return params.orgUser.profile_pic_url
  }
  story.send('uploads/add', target, anId(1), { fileId: anId(1) })
  expect(getSentPicture(() => type(story, 'name', 'Ann Lee'))).toBeUndefined()
  story.take('upload-file').fail()
  expect(getSentPicture()).toBeUndefined()
  story.send('uploads/add', target, anId(2), { fileId: anId(2) })
  story.take('upload-file').answer({ path: 'new.png' })
  expect(getSentPicture()).toBe('new.png')
  story.send('uploads/remove-picture', target)
  expect(getSentPicture()).toBeNull()
})

test('a password is sent only with its confirmation, is never logged, and is forgotten', () => {
  const story = startEditing()
  const logged: unknown[] = []
  setLogWriter((_, parts) => logged.push(parts))
  setLogLevel('debug')
  onTestFinished(() => setLogLevel('info'))

  type(story, 'password', 'sesame')
  type(story, 'password_confirmation', 'sesa')
  type(story, 'password_confirmation', 'sesame')
  const save = story.take('upsert-org-user')
  expect(save.params.orgUser).toMatchObject({ password: 'sesame', password_confirmation: 'sesame' })
  expect(JSON.stringify(getEditor()?.profile)).not.toContain('sesa')
  save.answer(anOrgUser())
  expect(JSON.stringify(getState())).not.toContain('sesa')

  type(story, 'password', 'sesame')
  type(story, 'password', 'sesame 2', null)
  story.send('profile/left-editor-page', orgId)
  expect(getEditor()?.passwords.password).toBe('sesame 2')
  story.send('set-view', 'conversations-view')
  story.send('profile/left-editor-page', orgId)
  expect(logged.length).toBeGreaterThan(0)
  expect(JSON.stringify([getState(), logged])).not.toContain('sesa')
})

test("without the rights, a colleague's profile offers nothing of them, and the handlers refuse", () => {
  const story = startStory(aSignedInState([{ ...ben, feature: new Set(['bco']) }]))
  const events = (['edit', 'redact', 'chat'] as const).map((id) => read('people/person-action', id, benId)?.event)
  expect([events, read('profile/details', benId)]).toEqual([[undefined, undefined, null], []])
  story.send('mg-webui.views.profile/start-sudo-edit-profile', orgId, benId)
  story.send('mg-webui.views.directory/redact-user', orgId, benId)
  story.send('show-private-conversation', orgId, annId, benId)
  expect(getState().viewStack).toHaveLength(1)
})

test('redacting shows while it waits and when it worked, and says so when it did not', () => {
  const story = startStory(aSignedInState([ben, anOrgUser({ auth_role: new Set([permissionKeys.redactUsers]) })]))
  story.send('mg-webui.views.directory/redact-user', orgId, benId)
  expect(read('people/person-action', 'redact', benId)?.isBusy).toBe(true)
  story.take('redact-org-user').fail()
  expect(getState().warnings).toMatchObject([{ message: "Couldn't redact user" }])
  story.send('mg-webui.views.directory/redact-user', orgId, benId)
  story.take('redact-org-user').answer({})
  expect([read('org-user', benId)?.redacted, read('people/person-action', 'redact', benId)]).toEqual([true, undefined])
})
