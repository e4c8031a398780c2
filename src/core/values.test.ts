import { expect, test } from 'vitest'
import { Dict } from './dict'
import { toKey } from './json'
import { isEqual } from './values'

test.each([
  [{ a: [new Date(1)], b: undefined }, { a: [new Date(1)] }, true],
  [{ a: null }, {}, false],
  [{}, { a: 0 }, false],
  [[], {}, false],
  [new Date('no time'), new Date('none either'), true],
  [new Set([{ id: 1 }, { id: 2 }]), new Set([{ id: 2 }, { id: 1 }]), true],
  [new Set([{ id: 1 }]), new Set([{ id: 2 }]), false],
  [new Set(['a']), ['a'], false],
  [Dict.from([['a', [1]]]), Dict.from([['a', [1]]]), true],
  [Dict.from([['a', 1]]), Dict.from([['b', 1]]), false],
])('isEqual(%o, %o) is %s', (a, b, expected) => {
  expect([isEqual(a, b), isEqual(b, a)]).toEqual([expected, expected])
})

test('a key made of parts depends on their content alone', () => {
  expect(toKey({ type: 'user', of: new Set(['b', 'a']) })).toBe(toKey({ of: new Set(['a', 'b']), type: 'user' }))
  expect(toKey(['a,b', 'c'])).not.toBe(toKey(['a', 'b,c']))
})

test('a changed Dict leaves the old one as it was, and an unchanged one is the same', () => {
  const entries = Array.from({ length: 3000 }, (_, i): [string, number] => [`key ${i}`, i])
  const old = Dict.from(entries)
  const changed = old.with([
    ['key 1', -1],
    ['key 2', undefined],
    ['__proto__', 5],
    ['missing', undefined],
  ])
  expect(new Map(old.entries())).toEqual(new Map(entries))
  expect([changed.size, changed.get('key 1'), changed.has('key 2'), changed.get('__proto__')]).toEqual([
    3000,
    -1,
    false,
    5,
  ])
  expect(old.set('key 1', 1).set('missing', undefined)).toBe(old)
})
