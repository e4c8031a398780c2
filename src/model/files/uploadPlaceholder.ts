// The spinner that stands among the media references for a picture whose upload has not ended.
import { type ImageMediaRef, type MediaRef, parseMediaRef } from '../conversations/mediaRef'

/** Messages hold their references as EDN texts. */
type AnyRef = Pick<MediaRef, 'path'> | string

export const placeholderPath = '/img/spinner-fafafa.gif'

export const placeholderMediaRef: ImageMediaRef = { type: 'image', path: placeholderPath }

export function isPlaceholderPath(path: string | null | undefined): boolean {
  return path === placeholderPath
}

function isPlaceholder(ref: AnyRef): boolean {
  return isPlaceholderPath((typeof ref === 'string' ? parseMediaRef(ref) : ref).path)
}

export function removePlaceholders<Ref extends AnyRef>(refs: readonly Ref[]): Ref[] {
  return refs.filter((ref) => !isPlaceholder(ref))
}

export function hasPlaceholder(refs: readonly AnyRef[]): boolean {
  return refs.some(isPlaceholder)
}
