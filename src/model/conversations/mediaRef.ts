// References to pictures, videos and documents. Conversations hold them as records, messages as EDN texts.
import * as v from 'valibot'
import { printEdn } from '../../core/edn/print'
import { readEdn } from '../../core/edn/read'
import { Keyword } from '../../core/edn/values'
import { extend } from '../derive'
import { type Infer, keyword, nonEmptyString, parse, record, string } from '../schema'

export const mediaSourceKey = 'mg-model.conversations.schema.media-refs/source'

/** With a source, `path` is that source's id of the media. */
export const MediaRefSchema = record({
  type: v.picklist(['image', 'video', 'document']),
  path: nonEmptyString,
  [mediaSourceKey]: v.optional(keyword),
})
export type MediaRef = Infer<typeof MediaRefSchema>

export const ImageMediaRefSchema = extend(MediaRefSchema, { type: v.literal('image') })
export type ImageMediaRef = Infer<typeof ImageMediaRefSchema>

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

export type MediaUrlOptions = {
  format?: 'thumbnail' | 'still-image' | 'message' | 'preview'
  targetDevice?: 'desktop-browser'
}
type FindUrl = (ref: MediaRef, options: MediaUrlOptions) => string | null

const urlFinders = new Map<string, FindUrl>()

/** Lets the module that knows a source say where that source keeps its media. */
export function defineMediaSource(type: MediaRef['type'], source: string, findUrl: FindUrl): void {
  urlFinders.set(`${type} ${source}`, findUrl)
}

/** Null for media in the org's own file store, and for a source unknown here: other clients may know more of them. */
export function asUrl(ref: MediaRef, options: MediaUrlOptions = {}): string | null {
  return urlFinders.get(`${ref.type} ${ref[mediaSourceKey]}`)?.(ref, options) ?? null
}

export function isThumbnail(options: MediaUrlOptions): boolean {
  return options.format === 'thumbnail'
}
