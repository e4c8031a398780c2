import * as v from 'valibot'
import { expect, expectTypeOf, it } from 'vitest'
import { getRefusedPlaces, type RefusalCase } from '../../test/support/refusals'
import { extend, nullishFields, omit, partial, pick, selectFields } from './derive'
import { closedRecord, type Infer, integer, record, string } from './schema'

const base = record({ a: v.optional(string), b: integer, c: integer })

it.each<RefusalCase>([
  ['a field given again becomes required', extend(base, { a: integer }), { b: 1, c: 1 }, 'a'],
  ['a field given again becomes optional', extend(base, { b: v.optional(string) }), { c: 1 }, ''],
  ['some fields optional', partial(base, ['b']), {}, 'c'],
  ['all fields optional, but not null', partial(base), { c: null }, 'c'],
  ['all fields optional and null', nullishFields(base), { a: null, b: 'x' }, 'b'],
  ['picked', pick(base, ['b']), { c: 'unchecked' }, 'b'],
  ['omitted', omit(base, ['b']), { b: 'unchecked' }, 'c'],
  ['closed stays closed', partial(extend(closedRecord({}), { a: string })), { a: 'x', z: 1 }, 'z'],
  ['the base is as it was', base, {}, 'b c'],
])('%s', (_, schema, value, places) => {
  expect(getRefusedPlaces(schema, value)).toBe(places)
})

it('types nested derivations exactly', () => {
  const nested = partial(pick(omit(base, ['a']), ['b']))
  expectTypeOf<Infer<typeof nested>>().toEqualTypeOf<{ b?: number | undefined }>()
})

it('selects the named fields that are there, null included', () => {
  expect(selectFields(base, { a: null, b: undefined, c: 0, z: 1 })).toStrictEqual({ a: null, c: 0 })
})
