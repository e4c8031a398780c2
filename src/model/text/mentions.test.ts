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
  replaceUserMentions,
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

test('only whole mentions are replaced', () => {
  const ids = new Map(Object.entries({ sam, samantha }))
  expect(replaceUserMentions('@sam @samantha, x@sam.org #sam @sammy @sam!', (name) => ids.get(name))).toBe(
    `@${sam} @${samantha}, x@sam.org #sam @sammy @${sam}!`,
  )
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
