// The media references of something that is being written, from a file's upload to the form in which they are sent.
import { findThumbnailUrl, type MediaRef, withAspectRatio } from '../conversations/mediaRef'
import { findField, type Uuid } from '../schema'
import type { StoredFile } from './fileUpload'
import { documentTypes, findMimeType, imageTypes, videoTypes } from './mediaTypes'
import { placeholderMediaRef } from './uploadPlaceholder'
import { findVideoLink } from './videoLinks'

const mimeTypesByMediaType = [
  ['image', imageTypes],
  ['video', videoTypes],
  ['document', documentTypes],
] as const

/** Undefined for a file that no message can carry. The service may answer a video's upload with a player's address. */
export function findMediaType(path: string): MediaRef['type'] | undefined {
  if (findVideoLink(path)?.service === 'vimeo') return 'video'
  const mimeType = findMimeType(path.match(/\.(\w+)$/)?.[1]?.toLowerCase() ?? '')
  return mimeType && mimeTypesByMediaType.find(([, mimeTypes]) => mimeTypes.includes(mimeType))?.[0]
}

export function toUploadedRef({ path, thumbnailUrl, aspectRatio }: StoredFile, now: Date): MediaRef | undefined {
  const type = findMediaType(path)
  const details = { 'updated-at': now, ...(thumbnailUrl && thumbnailUrl !== path && { 'thumbnail-url': thumbnailUrl }) }
  return type && withAspectRatio({ type, path, ...details }, aspectRatio)
}

export function findUploadId(ref: MediaRef): Uuid | undefined {
  const id = findField(ref, 'upload-id')
  return typeof id === 'string' ? id : undefined
}

export function addPlaceholder(refs: readonly MediaRef[], uploadId: Uuid): MediaRef[] {
  const placeholder = { ...placeholderMediaRef, 'upload-id': uploadId }
  return [...refs, placeholder]
}

/** The file takes the place of its placeholder. Without a file, or with one that is attached already, the place goes. */
export function endUpload(refs: readonly MediaRef[], uploadId: Uuid, file: MediaRef | undefined): MediaRef[] {
  const replacement = file && !hasPath(refs, file.path) ? [file] : []
  return refs.flatMap((ref) => (findUploadId(ref) === uploadId ? replacement : ref))
}

function hasPath(refs: readonly MediaRef[], path: string): boolean {
  return refs.some((ref) => ref.path === path)
}

export function addRef(refs: readonly MediaRef[], ref: MediaRef): MediaRef[] {
  return hasPath(refs, ref.path) ? [...refs] : [...refs, ref]
}

/** A thumbnail that the phone made is a data URL, which is too large to send. */
export function withoutLocalThumbnail(ref: MediaRef): MediaRef {
  if (!findThumbnailUrl(ref)?.startsWith('data:')) return ref
  const { 'thumbnail-url': _, ...rest }: MediaRef & { 'thumbnail-url'?: unknown } = ref
  return rest
}

/** A recognised video link leaves the text and is shown as a player. */
export function moveVideoLink(text: string, refs: readonly MediaRef[]): { text: string; refs: MediaRef[] } {
  const { link, form } = findVideoLink(text) ?? {}
  if (!link || !form) return { text, refs: [...refs] }
  // Another link may begin with the same signs. It stays whole.
  const rest = text.replace(form, (other) => (other === link ? ' ' : other))
  return { text: rest, refs: addRef(refs, { type: 'video', path: link }) }
}
