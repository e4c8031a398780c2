import { expect, it } from 'vitest'
import { findMediaType } from './attachments'

it.each([
  ['orgs/a/b/.jpg', 'image'],
  ['/files/clip.Mov', 'video'],
  ['/files/rota.v2.PDF', 'document'],
  ['/files/notes.txt', undefined],
  ['/files/a.png/readme', undefined],
])('the uploaded file %s is attached as %s', (path, type) => {
  expect(findMediaType(path)).toBe(type)
})
