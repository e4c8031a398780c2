import { expect, it } from 'vitest'
import { parse } from '../schema'
import { type MediaRef, mediaSourceKey, parseMediaRef, printMediaRef, SerializedMediaRefSchema } from './mediaRef'

it.each<[string, MediaRef]>([
  ['{:type "image", :path "/files/a \\"b\\".jpg"}', { type: 'image', path: '/files/a "b".jpg' }],
  [
    `{:type "video", :path "x1", :${mediaSourceKey} :clips/id}`,
    { type: 'video', path: 'x1', [mediaSourceKey]: 'clips/id' },
  ],
])('reads and writes %s', (text, ref) => {
  expect(parseMediaRef(text)).toEqual(ref)
  expect(printMediaRef(ref)).toBe(text)
})

it("writes another client's further fields back as they came", () => {
  const text = '{:type "image", :path "a", :crop {:mode :fill, "w" 3}, :by other/client, :mark \\x}'
  expect(printMediaRef(parseMediaRef(text))).toBe(text)
})

it.each([
  '{',
  '[]',
  '{:type "image"}',
  '{:type "audio", :path "a"}',
  '{:type :image, :path "a"}',
  '{"type" "image", "path" "a"}',
  `{:type "video", :path "a", :${mediaSourceKey} "clips/id"}`,
])('refuses %s without throwing', (text) => {
  expect(parse(SerializedMediaRefSchema, text)).toEqual({ ok: false, problems: ['(whole): media-ref'] })
})
