import { expect, test } from 'vitest'
import { anId } from '../../../test/support/records'
import {
  findMentionAt,
  findMentionedUserId,
  findMentions,
  getMentionedEntities,
  isHashtag,
  markupMentions,
  replaceTerminators,
  toSentText,
  toTypedText,
} from './mentions'

const [sam, samantha] = [anId(1), anId(2)]

test.each([
  ['@a @b,@c.@d:@e?@f!@g\u00a0@h\n@i', [...'abcdefghi']],
  ['@ann and @ben and @ann', ['ann', 'ben']],
  ['@a@b', ['a@b']],
  ['x@sam.org (@ann) #tag @ @, #@ben', []],
])('the people mentioned in %j', (body, names) => {
  expect(findMentions(body)).toEqual(names)
})

test.each([
  ['@a', 2, { prefix: '@', text: 'a', range: [0, 2] }],
  ['see #lunchtime', 10, { prefix: '#', text: 'lunch', range: [4, 10] }],
  ['@a', 1, undefined],
  ['@a b', 3, undefined],
  ['x@a', 3, undefined],
  ['(@a', 3, { prefix: '@', text: 'a', range: [1, 3] }],
  ['@ab', -1, undefined],
  ['@ab', 4, undefined],
])('the mention being typed in %j at %i', (body, caret, mention) => {
  expect(findMentionAt(body, caret)).toEqual(mention)
})

test.each([
  ['', []],
  [`@${sam}`, [{ userId: sam }]],
  [`x@${sam}, @ann: @${sam}. #${sam}`, [`x@${sam}, @ann: `, { userId: sam }, `. #${sam}`]],
])('%j is cut at the mentions that get markup', (body, pieces) => {
  const marked = markupMentions(body, (mention) => {
    const userId = findMentionedUserId(mention)
    return userId === undefined ? undefined : { userId }
  })
  expect(marked).toEqual(pieces)
})

const people = new Map(Object.entries({ sam, samantha, "o'neil": sam, 'Ann_(HR)': sam }))

test.each([
  ['@sam @samantha, x@sam.org #sam @sammy @sam!', `@${sam} @${samantha}, x@sam.org #sam @sammy @${sam}!`],
  ["@sam's turn (@sam)", `@${sam}|'s turn (|@${sam}|)`],
  [`“@samantha”, [ask @sam]; l’@sam`, `“|@${samantha}|”, [ask @${sam}|]; l’|@${sam}`],
  ["@o'neil's @Ann_(HR)'s @sam/ann @sam👍", `@${sam}|'s @${sam}|'s @${sam}|/ann @${sam}|👍`],
  ['Hi👋🏽@sam❤️@samantha (@sam)(@sam)', `Hi👋🏽|@${sam}|❤️|@${samantha} (|@${sam}|)(|@${sam}|)`],
  [
    '你好，@sam、@samantha，看#a #lunch。 @sam- x/@sam',
    `你好，|@${sam}|、|@${samantha}|，看#a #lunch|。 @${sam}|- x/@sam`,
  ],
  [`@${samantha}'s`, `@${samantha}|'s`],
  ['@sam-ann @sam@samantha @sam\u0301)', '@sam-ann @sam@samantha @sam\u0301)'],
  [`(#lunch) "#lunch's" #r&d #c++ #') x#a`, `(|#lunch|) "|#lunch|'s" #r&d #c++ #') x#a`],
])('%j is sent as %j, where a bar stands for a terminator without width, and can be edited again', (typed, sent) => {
  const text = toSentText(typed, (name) => people.get(name))
  expect(text).toBe(sent.replaceAll('|', '\ufeff'))
  const shown = toTypedText(text, (userId) => (userId === sam ? 'sam' : undefined))
  expect(toSentText(shown, (name) => people.get(name))).toBe(text)
  expect(shown).not.toContain('\ufeff')
})

test('texts name people by id, and timelines by id or hashtag', () => {
  expect(getMentionedEntities([`@${sam} @ann #lunch`, null, `#${anId(3)} @${sam}`])).toEqual({
    users: new Set([sam]),
    timelines: new Set(['#lunch', anId(3)]),
  })
})

test('a name without its terminators is one mention', () => {
  expect(findMentions(`@${replaceTerminators('Ann  Archer, Jr.')}`)).toEqual(['Ann__Archer__Jr_'])
})

test('a hashtag is a text with exactly one tag', () => {
  expect(['#lunch', '#lunch at noon', '#a #b', '#', 'lunch'].map(isHashtag)).toEqual([true, true, false, false, false])
})
