import { expect, test } from 'vitest'
import { type MediaRef, printMediaRef } from '../conversations/mediaRef'
import { areUploadsReady, placeholderMediaRef as placeholder, removePlaceholders } from './uploadPlaceholder'

const picture: MediaRef = { type: 'image', path: 'lunch.png' }

test('placeholders are removed in both forms, and the other references keep theirs', () => {
  const refs = [placeholder, printMediaRef(picture), printMediaRef(placeholder), picture]
  expect(removePlaceholders(refs)).toEqual([printMediaRef(picture), picture])
})

test('uploads are ready once one of them has arrived', () => {
  const lists = [[], [placeholder], [picture], [picture, placeholder]]
  expect(lists.map(areUploadsReady)).toEqual([false, false, true, true])
})
