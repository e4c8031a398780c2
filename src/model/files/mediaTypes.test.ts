import { expect, test } from 'vitest'
import { findMimeType, getAcceptedTypes, getPreferredExtension, imageTypes, videoTypes } from './mediaTypes'

test('extensions and MIME types lead to each other', () => {
  expect(['JPG', 'mov', 'exe'].map(findMimeType)).toEqual(['image/jpeg', 'video/quicktime', undefined])
  expect(getPreferredExtension('image/jpeg')).toBe('jpeg')
})

test('a file input gets its types joined by commas, the only separator that browsers read', () => {
  expect(getAcceptedTypes(imageTypes, videoTypes)).toBe('image/gif,image/png,image/jpeg,video/quicktime,video/mp4')
})
