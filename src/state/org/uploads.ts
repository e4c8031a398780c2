// Pictures that wait to be uploaded, and the files that the user has uploaded before.
import * as v from 'valibot'
import { MediaRefSchema } from '../../model/conversations/mediaRef'
import { extend } from '../../model/derive'
import { type ListedUpload, ListedUploadSchema } from '../../model/files/fileUpload'
import { closedRecord, type Infer, instant, keyword, keywordOf, mapOf, string, uuid } from '../../model/schema'
import { storedEvent } from '../spelling'
import { defaultReverseWindowList, type Entry, toEntry, windowListOf } from '../windowList/windowList'

export const LibraryImageSchema = closedRecord({
  /** The file on the device. */
  fileUrl: v.optional(string),
  dataUrl: v.optional(string),
  /** Where the upload put it. */
  remotePath: v.optional(string),
  state: v.optional(keywordOf(['local', 'uploading', 'fail', 'infected', 'ok'])),
})
export type LibraryImage = Infer<typeof LibraryImageSchema>

export const MultiImageUploadSchema = closedRecord({ libraryImages: v.array(LibraryImageSchema) })

/** Whose pictures to upload, and what happens then. */
export const UploadTargetSchema = closedRecord({
  path: v.array(v.unknown()),
  dispatchOnSuccess: storedEvent,
  dispatchOnFailure: v.nullish(storedEvent),
})
export type UploadTarget = Infer<typeof UploadTargetSchema>

const SelectedUploadSchema = extend(MediaRefSchema, {
  updatedAt: v.nullish(instant),
  tapEvents: v.nullish(storedEvent),
  index: v.nullish(v.number()),
})

export const FileUploadsSchema = closedRecord({
  windowList: windowListOf({ anchor: v.null(), sortKey: instant, item: ListedUploadSchema }),
  selectedUploads: v.nullish(mapOf(string, SelectedUploadSchema)),
  /** The form that the selected uploads are for. */
  formDetails: v.nullish(closedRecord({ conversationId: v.nullish(uuid), formType: v.optional(keyword) })),
})

export const defaultFileUploads: Infer<typeof FileUploadsSchema> = {
  windowList: defaultReverseWindowList,
  selectedUploads: {},
}

export function uploadToEntry(upload: ListedUpload): Entry<ListedUpload> {
  return toEntry(upload.upload_id, upload.updated_at, upload)
}
