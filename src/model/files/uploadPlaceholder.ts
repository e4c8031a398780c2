// The spinner that stands among the media references for a picture whose upload has not ended.
import type { MediaRef } from '../conversations/mediaRef'

export const placeholderPath = '/img/spinner-fafafa.gif'

export const placeholderMediaRef: MediaRef = { type: 'image', path: placeholderPath }

export function isPlaceholderPath(path: string | null | undefined): boolean {
  return path === placeholderPath
}

export function removePlaceholders(refs: readonly MediaRef[]): MediaRef[] {
  return refs.filter(({ path }) => !isPlaceholderPath(path))
}

export function hasPlaceholder(refs: readonly MediaRef[]): boolean {
  return refs.some(({ path }) => isPlaceholderPath(path))
}

export function countPlaceholders(refs: readonly MediaRef[]): number {
  return refs.length - removePlaceholders(refs).length
}
