import { expect, test } from 'vitest'
import { aGroup, anId, anOrgUser } from '../../../test/support/records'
import { checkIntersectionPermissible, removeGroup, startIntersection } from './addressing'
import type { Group } from './group'
import type { Intersection } from './intersection'

const open = aGroup({ id: anId(1) })
const alsoOpen = aGroup({ id: anId(2) })
const closed = aGroup({ id: anId(3), attrs: { closed: true } })
const alsoClosed = aGroup({ id: anId(4), attrs: { closed: true } })

// The rule names the class, while the groups above carry no tag, as when they come from the service.
const person = anOrgUser({
  perms: new Set([
    {
      deny: 'conversation/address',
      'obj-entity': 'mg-model.groups.entities/Groups',
      'obj-attr': { closed: true },
      'subj-anc-descs': null,
      'invert?': false,
    },
  ]),
})

test('only a group that the person may address starts an intersection', () => {
  expect(startIntersection(open, person)).toEqual({ ok: true, value: ['and', open] })
  expect(startIntersection(closed, person)).toEqual({
    ok: false,
    reason: 'addressing-denied',
    message: 'user is not permitted to message group',
  })
})

test.each<[string, Intersection<Group>, Group, object]>([
  ['the last addressable one', ['and', ['or', open, closed], alsoClosed], open, { reason: 'last-addressable-group' }],
  ['one of two addressable ones', ['and', open, ['or', closed, alsoOpen]], open, { ok: true }],
  ['one that is not addressable', ['and', closed, alsoClosed], closed, { ok: true, value: ['and', alsoClosed] }],
  ['the only one', ['and', open], open, { ok: true, value: undefined }],
])('removing a group: %s', (_, intersection, group, outcome) => {
  expect(removeGroup(intersection, group, person)).toMatchObject(outcome)
})

test.each<[Intersection<Group>, boolean, unknown[]]>([
  [['and', closed, open], true, [['and', closed.id]]],
  [['or', open, closed], false, [['or', '_', closed.id]]],
  [['or', open, ['and', closed, alsoOpen]], true, [['or', '_', ['and', closed.id]]]],
  [
    ['and', ['or', open, closed], alsoClosed],
    false,
    [
      ['and', '_', alsoClosed.id],
      ['and', ['or', '_', closed.id]],
    ],
  ],
])('an "and" needs one permitted operand, an "or" all (%#)', (intersection, isPermissible, unpermissiblePaths) => {
  const outcome = checkIntersectionPermissible(intersection, (group) => !group.attrs?.closed)
  expect(outcome).toEqual({ isPermissible, unpermissiblePaths })
})
