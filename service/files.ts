// Keeping files, which are then served at their path, and the record of who uploaded them.
import { createHash, randomUUID } from 'node:crypto'
import { extname } from 'node:path'
import type { MediaRef } from '../src/model/conversations/mediaRef'
import { findMimeType, getPreferredExtension, isKnownMimeType } from '../src/model/files/mediaTypes'
import type { OrgUser } from '../src/model/people/orgUser'
import type { Data } from './data'
import type { SentFile } from './http'

export const filePrefix = '/files/'

/** Gives the path, which keeps the extension: clients tell pictures from videos by it. */
export function storeFile(data: Data, { name, type, content }: SentFile): string {
  // A phone's camera may send a file whose name has no extension.
  const fallback = isKnownMimeType(type) ? getPreferredExtension(type) : 'bin'
  const extension =
    extname(name)
      .match(/^\.(\w+)$/)?.[1]
      ?.toLowerCase() ?? fallback
  const path = `${filePrefix}${randomUUID()}.${extension}`
  // Never the type that the sender names: an uploaded page would run with the app's origin.
  data.files.set(path, { type: findMimeType(extension) ?? 'application/octet-stream', content })
  return path
}

function getMediaType(mimeType: string): MediaRef['type'] {
  if (mimeType.startsWith('image/')) return 'image'
  return mimeType.startsWith('video/') ? 'video' : 'document'
}

/** Lists a stored file among a person's uploads. */
export function addUpload(data: Data, { org_id, user_id }: OrgUser, path: string, name: string, time: Date): void {
  const file = data.files.get(path)
  if (!file) throw new Error(`No file is stored at ${path}`)
  data.uploads.push({
    org_id,
    user_id,
    upload_id: randomUUID(),
    file_name: name,
    hash: createHash('sha256').update(file.content).digest('hex'),
    content_type: file.type,
    size_bytes: Buffer.byteLength(file.content),
    media_ref: { type: getMediaType(file.type), path },
    filestore_url: path,
    status: 'available',
    updated_at: time,
  })
}
