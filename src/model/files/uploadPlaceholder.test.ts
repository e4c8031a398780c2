import { expect, test } from 'vitest'
import type { MediaRef } from '../conversations/mediaRef'
import { placeholderMediaRef, removePlaceholders } from './uploadPlaceholder'

const picture: MediaRef = { type: 'image', path: 'lunch.png' }

test('placeholders are removed, and the other references stay', () => {
  expect(removePlaceholders([placeholderMediaRef, picture])).toEqual([picture])
})
