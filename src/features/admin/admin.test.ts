import { expect, test } from 'vitest'
import { anId, anOrgUser, benId, orgId } from '../../../test/support/records'
import { aStateWithRoles, startStory } from '../../../test/support/story'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { AdminJob } from '../../model/admin/job'
import type { ApiFailure } from '../../model/api/failure'
import { permissionKeys } from '../../model/permissions/keys'
import { holdsUnsaved } from '../../state/editorViews'
import { findConsole } from './adminConsole'

const ben = anOrgUser({ user_id: benId, name: 'Ben Baker' })

test.each([
  ['org-admin', true],
  ['manager', false],
])('the side menu offers the console to somebody with the role %s: %s', (role, isOffered) => {
  startStory(aStateWithRoles(role))
  expect(read('burger-menu/groups').some((items) => items.some(({ icon }) => icon === 'build'))).toBe(isOffered)
})

const tooLarge: ApiFailure = { kind: 'ajax', status: 422, responseJson: { reason: 'too large' } }

test('a bulk action waits for its newest file, and is sent with that file alone', () => {
  const { send, take } = startStory()
  const upload = (n: number) => {
    send('admin-console/upload-file', orgId, [{ fileId: anId(n), name: `${n}.csv` }])
    return take('upload-private-file')
  }
  send('admin-console/edit-admin-action')
  send('admin-console/set-action', 'import-org-users-from-csv')
  send('admin-console/edit-action-next')
  send('admin-console/set-current-action-val', { deactivateUsers: true })
  upload(1).answer({ path: '/first.csv' })
  upload(4).fail(tooLarge)
  expect(findConsole(getState())?.currentAction).toMatchObject({ uploadFailure: '4.csv: Upload failed: too large' })
  const [second, third] = [upload(2), upload(3)]
  expect(findConsole(getState())?.currentAction.uploadFailure).toBeUndefined()
  second.answer({ path: '/second.csv' })
  send('admin-console/edit-action-next')
  expect(getState().viewStack).toHaveLength(3)

  third.answer({ path: '/third.csv' })
  send('admin-console/edit-action-next')
  send('admin-console/submit-action')
  send('admin-console/submit-action')
  expect(take('submit-admin-action').params.action).toEqual({
    action: 'import-org-users-from-csv',
    'file-url': '/third.csv',
    encoding: 'auto',
    'deactivate-users?': true,
    'deactivate-empty-groups?': false,
  })
  expect(getState().viewStack).toHaveLength(1)
})

test('invitations cannot be sent without their file, which is kept when sending fails', () => {
  const { send, take } = startStory()
  send('admin-console/edit-admin-action')
  send('admin-console/set-action', 'send-tolvar-invite')
  send('admin-console/edit-action-next')
  send('admin-console/edit-action-next')
  send('admin-console/submit-action')
  send('admin-console/upload-file', orgId, [{ fileId: anId(1), name: 'people.csv' }])
  take('upload-private-file').answer({ path: '/people.csv' })
  send('admin-console/edit-action-next')
  send('admin-console/submit-action')
  take('submit-admin-action').fail()
  take('admin-actions')
  send('admin-console/submit-action')
  expect(take('submit-admin-action').params.action).toEqual({
    action: 'send-tolvar-invite',
    'file-url': '/people.csv',
  })
})

test('a failed or empty reply for error details ends the waiting', () => {
  const { send, take } = startStory()
  const job: AdminJob = {
    ...{ id: anId(1), run_uuid: anId(2), org_id: orgId, user_id: benId, job_args: null, year_month: '2024-03' },
    ...{ job_type: 'bulk-log-back-in', status: 501, started_at: new Date(), updated_at: new Date() },
  }
  const getError = () => read('admin-console/past-admin-actions')[0]?.error
  send('admin-console/rx-admin-actions', orgId, [job])
  send('admin-console/action-error', orgId, job)
  expect(getError()).toBe('in-progress')
  take('admin-action-error').fail()
  expect(getError()).toBeUndefined()
  send('admin-console/action-error', orgId, job)
  take('admin-action-error').answer({ error: null })
  expect(getError()).toBeUndefined()
})

test('late replies to an older search, or about a person who is no longer shown, change nothing', () => {
  const { send, take } = startStory(aStateWithRoles(permissionKeys.manageAllUserDevices))
  const cara = anOrgUser({ user_id: anId(3), redacted: true })
  send('admin-console/manage-user')
  send('admin-console/search-user', 'b')
  send('admin-console/search-user', 'be')
  const older = take('find-any-org-users-in-org')
  take('find-any-org-users-in-org').answer([ben])
  older.answer([ben, cara])
  expect(read('admin-console/manage-user')?.searchResults).toEqual([ben])

  send('admin-console/select-user-to-manage', ben)
  send('admin-console/unredact-org-user', orgId, benId)
  send('pop-view')
  send('admin-console/select-user-to-manage', cara)
  take('unredact-org-user').answer({ unredacted: ben })
  take('registered-auth-tokens').answer([{ authtype: 'email', authaddr: 'ben@example.org' }])
  expect(read('admin-console/manage-user')?.orgUser).toEqual(cara)
  expect(read('manage-devices/view')).toMatchObject({ userId: cara.user_id, authTokensInfo: [], status: 'loading' })
  take('registered-auth-tokens').fail()
})

test('only what was changed for a managed user is saved, once at a time, and again after a failure', () => {
  const { send, take } = startStory(aStateWithRoles(permissionKeys.manageAllUserDevices))
  send('admin-console/select-user-to-manage', ben)
  take('registered-auth-tokens').answer([])
  send('admin-console/toggle-mute-for-user', 'auto-tolk')
  send('admin-console/assoc-user-broadcast-only-msg', ' ')
  send('admin-console/save-managed-user')
  send('admin-console/save-managed-user')
  take('get-org-users-in-org').fail()
  send('admin-console/save-managed-user')
  take('get-org-users-in-org').answer([{ ...ben, feature: new Set(['f/wide-browser-view']), mute: { poll: true } }])
  const retry = take('upsert-any-org-user-in-org')
  const mute = { poll: true, 'auto-tolk': true }
  expect(retry.params.orgUser).toEqual({ org_id: orgId, user_id: benId, mute })
  retry.answer({ ...ben, mute })
  expect(read('admin-console/manage-user')?.isSaving).toBe(false)
})

test('an administrator without the right to devices is shown none', () => {
  startStory(aStateWithRoles('org-admin')).send('admin-console/select-user-to-manage', ben)
  expect(read('manage-devices/view')?.userId).not.toBe(benId)
})

test('a switch that is taken back after a save without a reply is sent as it is now', () => {
  const { send, take } = startStory(aStateWithRoles(permissionKeys.manageAllUserDevices))
  send('admin-console/select-user-to-manage', ben)
  take('registered-auth-tokens').answer([])
  const toggle = () => send('admin-console/toggle-broadcast-only-user')
  const save = () => {
    send('admin-console/save-managed-user')
    take('get-org-users-in-org').answer([{ ...ben, feature: new Set(['bco']) }])
    return take('upsert-any-org-user-in-org')
  }
  toggle()
  save().fail()
  toggle()
  expect(holdsUnsaved(getState())).toBe(true)
  const retry = save()
  expect(retry.params.orgUser.feature).toEqual(new Set())
  retry.answer(ben)
  expect(holdsUnsaved(getState())).toBe(false)
})
