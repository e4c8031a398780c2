import { describe, expect, it } from 'vitest'
import { printEdn } from './print'
import { readEdn } from './read'
import { type Edn, EdnUuid, Keyword } from './values'

const id = '0A1b2c3d-0000-4000-8000-000000000001'
const a = new Keyword('a')

it.each<[string, Edn]>([
  ['[nil true false 0 -12 1.5 1e+21 ##-Inf ##NaN]', [null, true, false, 0, -12, 1.5, 1e21, -Infinity, Number.NaN]],
  ['"a \\"b\\" \\\\n\\n\\t ;,} é😀"', 'a "b" \\n\n\t ;,} é😀'],
  ['[:a ":a" :x.y/seen? :30+days]', [a, ':a', new Keyword('x.y/seen?'), new Keyword('30+days')]],
  [`[#uuid "${id}" "${id}"]`, [new EdnUuid(id), id]],
  ['#inst "2024-03-05T14:07:09.120-00:00"', new Date('2024-03-05T14:07:09.120Z')],
  [
    '{:a #{1 []}, "a" {}}',
    new Map<Edn, Edn>([
      [a, new Set([1, []])],
      ['a', new Map()],
    ]),
  ],
])('reads and prints %s', (text, value) => {
  expect(readEdn(text)).toStrictEqual(value)
  expect(printEdn(value)).toBe(text)
})

describe('reading', () => {
  it.each([
    ['(1,2 ; a comment ]\n 3)', '[1 2 3]'],
    ['[1 #_ #_ {:a 1} 2 3 #_4]', '[1 3]'],
    ['{:a"b":c[+1 2N 1.50M]}', '{:a "b", :c [1 2 1.5]}'],
    ['"\\u00e9"', '"é"'],
    ['#:x{:a 1 :y/b 2 :_/c 3}', '{:x/a 1, :y/b 2, :c 3}'],
    ['#inst "2024-03-05T01:00:00+02:00"', '#inst "2024-03-04T23:00:00.000-00:00"'],
    ['#inst "2024-03-05T01:00"', '#inst "2024-03-05T01:00:00.000-00:00"'],
    ['[a.b/c constructor \\a\\] \\newline \\" -]', '[a.b/c constructor \\a \\] \\newline \\" -]'],
    [':first :second', ':first'],
  ])('takes %j for %s', (text, printed) => {
    expect(printEdn(readEdn(text))).toBe(printed)
  })

  it.each([
    '{:a}',
    '{:a 1 :a 2}',
    '#{1 1}',
    '[1)',
    ':',
    '12abc',
    '"\\x"',
    '#js {}',
    '#uuid "1"',
    '#inst "2024-02-30"',
    '#inst "yesterday"',
    '; only a comment 1',
  ])('refuses %s', (text) => {
    expect(() => readEdn(text)).toThrow(SyntaxError)
  })

  it('reads 100 levels, and refuses more in whatever way they nest', () => {
    const nest = (depth: number) => `${'#{'.repeat(depth)}${'}'.repeat(depth)}`
    expect(printEdn(readEdn(nest(100)))).toBe(nest(100))
    for (const text of [nest(101), '#_ '.repeat(50_000), '#uuid '.repeat(50_000), '#:a{:b '.repeat(50_000)]) {
      expect(() => readEdn(text)).toThrow('nested too deeply')
    }
  })

  it('refuses a text that is cut off, wherever that is', () => {
    const text = `{:a [1 "b\\"}" #{nil}], :c #uuid "${id}"}`
    expect(printEdn(readEdn(text))).toBe(text)
    for (let end = 0; end < text.length; end++) expect(() => readEdn(text.slice(0, end))).toThrow(SyntaxError)
  })

  it('does not quote the text in its error, for it may hold a token', () => {
    expect(() => readEdn('{:token #s3cret}')).toThrow(/^EDN: unexpected sign or word at position \d+$/)
  })
})

describe('printing', () => {
  it.each([
    ['dates that cannot be read back as nil', [new Date('never'), new Date(8e15)], '[nil nil]'],
    ['an object with keyword keys', { a: null, b: undefined, 'c/d': { e: 1 } }, '{:a nil, :c/d {:e 1}}'],
    ['impossible keywords as texts', { 'a 1 :b': new Keyword('') }, '{"a 1 :b" ""}'],
  ])('writes %s', (_, value, text) => {
    expect(printEdn(value)).toBe(text)
  })

  it('throws for what has no EDN form', () => {
    expect(() => printEdn([() => {}])).toThrow('EDN has no form')
  })
})
