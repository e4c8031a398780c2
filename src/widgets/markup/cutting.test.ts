import { expect, test } from 'vitest'
import { benId } from '../../../test/support/records'
import { cutPieces } from './cutting'
import { splitIntoPieces } from './pieces'

test.each([
  ['abcdefgh', ['abcdefgh'], false],
  ['abcd\r\nefg', ['abcd efg'], false],
  ['abcd\nefgh', ['abcd efg'], true],
  ['abcdefg😀', ['abcdefg'], true],
  [`@${benId} abc`, [{ kind: 'mention', userId: benId }, ' abc'], false],
  ['abcde #boats x', ['abcde ', { kind: 'hashtag', tag: '#boats' }], true],
  ['https://example.org/a', [{ kind: 'link', text: 'https://', href: 'https://example.org/a' }], true],
])('%j is cut to eight shown characters', (text, kept, isCut) => {
  expect(cutPieces(splitIntoPieces(text, { lineBreaks: false }), 8, () => '@ben'.length)).toEqual({ kept, isCut })
})
