import { expect, test } from 'vitest'
import { type MediaRef, printMediaRef } from '../conversations/mediaRef'
import { placeholderMediaRef as placeholder, removePlaceholders } from './uploadPlaceholder'

const picture: MediaRef = { type: 'image', path: 'lunch.png' }

test('placeholders are removed in both forms, and the other references keep theirs', () => {
  const refs = [placeholder, printMediaRef(picture), printMediaRef(placeholder), picture]
  expect(removePlaceholders(refs)).toEqual([printMediaRef(picture), picture])
})
