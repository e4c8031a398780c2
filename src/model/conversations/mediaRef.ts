// References to pictures, videos and documents. Conversations hold them as records, messages as EDN texts.
import * as v from 'valibot'
import { printEdn } from '../../core/edn/print'
import { readEdn } from '../../core/edn/read'
import { Keyword } from '../../core/edn/values'
import { findField, type Infer, instant, keyword, nonEmptyString, parse, record, string } from '../schema'

export const mediaSourceKey = 'mg-model.conversations.schema.media-refs/source'

/** With a source, `path` is that source's id of the media. */
export const MediaRefSchema = record({
  type: v.picklist(['image', 'video', 'document']),
  path: nonEmptyString,
  [mediaSourceKey]: v.optional(keyword),
})
export type MediaRef = Infer<typeof MediaRefSchema>

export const SerializedMediaRefSchema = v.pipe(string, v.check(isSerializedMediaRef, 'media-ref'))

/** Throws for a text that `SerializedMediaRefSchema` refuses. */
export function parseMediaRef(text: string): MediaRef {
  const map = readEdn(text)
  if (!(map instanceof Map)) throw new Error('A media reference is a map')
  const fields = [...map].map(([key, value]) => {
    const name = getKeywordName(key)
    return [name, name === mediaSourceKey ? getKeywordName(value) : value]
  })
  const parsed = parse(MediaRefSchema, Object.fromEntries(fields))
  if (!parsed.ok) throw new Error(`Not a media reference: ${parsed.problems.join('; ')}`)
  return parsed.value
}

function getKeywordName(value: unknown): string {
  if (value instanceof Keyword) return value.name
  throw new Error('The keys and the source of a media reference are keywords')
}

function isSerializedMediaRef(text: string): boolean {
  try {
    parseMediaRef(text)
    return true
  } catch {
    return false
  }
}

export function printMediaRef(ref: MediaRef): string {
  const source = ref[mediaSourceKey]
  return printEdn(source === undefined ? ref : { ...ref, [mediaSourceKey]: new Keyword(source) })
}

/**
 * Tells the shape of an uploaded picture: width by height. Older clients pass over this field. A `width` and a `height`
 * would make them load the original, and draw it in that size.
 */
export function withAspectRatio(ref: MediaRef, aspectRatio: number | undefined): MediaRef {
  return { ...ref, ...(aspectRatio && { 'aspect-ratio': aspectRatio }) }
}

// The service checks none of the following fields, so each is read only when it holds what it should.

const isPositive = (value: unknown): value is number => typeof value === 'number' && value > 0

/** Of a picture that is to be drawn in a certain size, from its original. */
export function findDrawnRatio(ref: MediaRef): number | undefined {
  const [width, height] = [findField(ref, 'width'), findField(ref, 'height')]
  return isPositive(width) && isPositive(height) ? width / height : undefined
}

/** Width by height. */
export function findAspectRatio(ref: MediaRef): number | undefined {
  const ratio = findField(ref, 'aspect-ratio')
  return isPositive(ratio) ? ratio : findDrawnRatio(ref)
}

export function findThumbnailUrl(ref: MediaRef): string | undefined {
  const url = findField(ref, 'thumbnail-url')
  return typeof url === 'string' && url !== '' ? url : undefined
}

export function findUploadTime(ref: MediaRef): Date | undefined {
  const time = parse(instant, findField(ref, 'updated-at'))
  return time.ok && !Number.isNaN(time.value.getTime()) ? time.value : undefined
}
