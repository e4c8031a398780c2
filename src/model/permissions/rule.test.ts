import { expect, test } from 'vitest'
import { anId } from '../../../test/support/records'
import { parse } from '../schema'
import { EntityAttributesSchema, HeritablePermissionDefinitionSchema, InheritedPermissionsSchema } from './rule'

const rule = { 'obj-attr': null, 'subj-anc-descs': null, 'invert?': false }

test('attributes hold the ancestry beside flags and texts, and a text is never read as a flag', () => {
  const ancestor = { id: anId(1), dist: 1, attrs: null }
  const attributes = { 'h/ancestors': [ancestor], bco: 'true', 'f/timelines': false }
  // One that was emptied counts as not set.
  expect(parse(EntityAttributesSchema, { ...attributes, floor: ' ' })).toEqual({
    ok: true,
    value: { ...attributes, 'h/ancestors': new Set([ancestor]) },
  })
  for (const attributes of [{ 'h/ancestors': [{ ...ancestor, dist: -1 }] }, []]) {
    expect(parse(EntityAttributesSchema, attributes).ok).toBe(false)
  }
})

test('equal rules collapse into one', () => {
  const rules = [
    { ...rule, permit: 'a' },
    { permit: 'a', ...rule },
    { ...rule, deny: 'a' },
  ]
  expect(parse(InheritedPermissionsSchema, rules)).toMatchObject({ value: { size: 2 } })
})

test.each([
  [{ deny: 'a', 'h-depth': 'self', 'h-applies-to': 'all', 'subj-anc-descs': 'all' }, true],
  [{ permit: 'a', 'h-depth': 2, 'h-applies-to': 'some/Class', 'subj-anc-descs': -1, 'obj-attr': ['site', true] }, true],
  [{ permit: 'a', 'h-depth': 'all', 'subj-anc-descs': { region: 'north' }, 'obj-attr': {} }, true],
  [{ 'h-depth': 'all' }, false],
  [{ permit: null, deny: 'a', 'h-depth': 'all' }, false],
  [{ permit: 'a' }, false],
  [{ permit: 'a', 'h-depth': 0 }, false],
  [{ permit: 'a', 'h-depth': 'all', 'h-applies-to': 'Groups' }, false],
  [{ permit: 'a', 'h-depth': 'all', 'subj-anc-descs': 'some' }, false],
  [{ permit: 'a', 'h-depth': 'all', 'obj-attr': ['site', 'a', 'b'] }, false],
])('the heritable rule %j is valid: %s', (fields, isValid) => {
  expect(parse(HeritablePermissionDefinitionSchema, { ...rule, ...fields }).ok).toBe(isValid)
})
