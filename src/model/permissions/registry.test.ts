import { expect, test } from 'vitest'
import { canGrantPermission, type Permission } from './registry'

const metaAdmin = 'admin-console/meta-admin'
const superAdmin = 'admin-console/super-admin'

test.each<[string[], string | Permission, boolean]>([
  [['org-admin'], 'org_user/redact-users', true],
  [['org-admin'], metaAdmin, false],
  [['org-admin', metaAdmin], metaAdmin, true],
  [[metaAdmin], metaAdmin, false],
  [['org-admin'], superAdmin, false],
  [['org-admin', superAdmin], superAdmin, true],
  [['org-admin'], { key: metaAdmin, label: 'A copy that asks for nothing' }, false],
  [['org-admin', 'a'], { key: 'new', label: 'New', grantableBy: ['a'] }, true],
  [['org-admin', 'a'], { key: 'new', label: 'New', grantableBy: ['a', 'b'] }, false],
  [[], 'unknown', false],
])('with the roles %j, %j can be granted: %s', (roles, permission, canGrant) => {
  expect(canGrantPermission({ auth_role: roles }, permission)).toBe(canGrant)
})

test('an org admin who asks about an unknown key gets an error, not an answer', () => {
  expect(() => canGrantPermission({ auth_role: ['org-admin'] }, 'unknown')).toThrow('unregistered-permission')
})
