import { expect, test } from 'vitest'
import { anId } from '../../../test/support/records'
import { parse } from '../schema'
import {
  type CompactGroupIntersection as Compact,
  CompactGroupIntersectionSchema,
  compactIntersection,
  expandIntersection,
  findGroupPattern,
  getIntersectionGroups,
  IntersectionPatternSchema,
  withoutGroup,
} from './intersection'

const [a, b, c, d, e] = [anId(1), anId(2), anId(3), anId(4), anId(5)]

test('an intersection has an operator, at least one operand, and at most two levels', () => {
  expect(parse(CompactGroupIntersectionSchema, ['and', ['or', a, b], c]).ok).toBe(true)
  for (const input of [[], ['and'], ['not', a], ['and', ['or']], ['and', ['or', ['and', a]]], ['and', '_'], a]) {
    expect(parse(CompactGroupIntersectionSchema, input).ok).toBe(false)
  }
  expect(parse(IntersectionPatternSchema, ['and', '_', ['or', '_', a]]).ok).toBe(true)
})

test('its groups are listed once each', () => {
  expect(getIntersectionGroups(['and', ['or', a, b], c, ['or', a, d]])).toEqual([a, b, c, d])
})

test.each<[string, Compact, Compact | undefined]>([
  ['a pair gives way to the other group', ['and', ['or', a, b], c], ['and', b, c]],
  ['a longer clause stays', ['and', ['or', a, b, d], c], ['and', ['or', b, d], c]],
  ['an emptied clause goes', ['and', ['or', a], c], ['and', c]],
  ['the outer clause stays, and so do untouched ones', ['and', a, ['or', b]], ['and', ['or', b]]],
  ['it goes from every place', ['or', a, ['and', a, b], c], ['or', b, c]],
  ['nothing is left of its only clause', ['and', ['or', a]], undefined],
])('removing a group: %s', (_, before, after) => {
  const rest = withoutGroup(
    expandIntersection(before, (id) => ({ id })),
    a,
  )
  expect(rest && compactIntersection(rest)).toEqual(after)
})

test.each([
  [a, ['and', ['or', a]]],
  [b, ['and', ['or', '_', b]]],
  [c, ['and', '_', c]],
  [d, ['and', '_', '_', ['or', d]]],
  [anId(6), undefined],
])('the pattern of a group leads up to it (%#)', (id, pattern) => {
  expect(findGroupPattern(['and', ['or', a, b], c, ['or', d, e]], id)).toEqual(pattern)
})
