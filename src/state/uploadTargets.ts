// Where uploads go. A target is a kind, an org and the kind's own ids; the kind's owner says how to read and write it.
import type { AppEvent } from '../core/events'
import { newUuid } from '../core/ids'
import { definitions } from '../core/registry'
import type { State } from '../core/store'
import { isEqual } from '../core/values'
import type { ApiFailure } from '../model/api/failure'
import { type MediaRef, withAspectRatio } from '../model/conversations/mediaRef'
import { addPlaceholder, addRef, findMediaType, findUploadId, withoutLocalThumbnail } from '../model/files/attachments'
import {
  hasPlaceholder,
  isPlaceholderPath,
  placeholderPath,
  removePlaceholders,
} from '../model/files/uploadPlaceholder'
import type { Uuid } from '../model/schema'
import { findOrgState, type OrgState, updateOrgState } from './org/orgState'
import type { LibraryImage, QueuedUpload, UploadTarget } from './org/uploads'

/** The places that hold one picture, each with the ids that follow the org's: `'poll-option': [optionId: Uuid]`. */
export interface PictureTargets {}

/** The places that hold several attachments: `'message-draft': [conversationId: Uuid]`. */
export interface AttachmentTargets {}

type Address<Kinds, Kind extends keyof Kinds> = Kinds[Kind] extends unknown[] ? [Kind, Uuid, ...Kinds[Kind]] : never
export type PictureTarget = { [Kind in keyof PictureTargets]: Address<PictureTargets, Kind> }[keyof PictureTargets]
export type AttachmentTarget = {
  [Kind in keyof AttachmentTargets]: Address<AttachmentTargets, Kind>
}[keyof AttachmentTargets]

export interface Attachments {
  /** Among them a placeholder for each upload that has not ended. */
  refs: MediaRef[]
  /** Picked from a phone's library. A draft's go up once it is sent, unless the kind says `uploadsAtOnce`. */
  libraryImages: LibraryImage[]
}

type Change = (attachments: Attachments) => Attachments

interface PictureKind<Target> {
  read(org: OrgState, target: Target): string | null | undefined
  /** Gets the placeholder's path while an upload runs, and null when the picture is removed. */
  write(org: OrgState, target: Target, path: string | null): Partial<OrgState>
  /** For a picture that is saved as soon as it is up, with no Save button. */
  onUploaded?(target: Target, path: string): AppEvent
}

interface AttachmentKind<Target> {
  /** Library pictures go up as soon as they are picked. One that failed is not tried again. */
  uploadsAtOnce?: true
  /** What follows when all library pictures are up, or when one has failed. */
  onPicturesSettled?(org: OrgState, target: Target, failure?: ApiFailure): AppEvent | undefined
  read(org: OrgState, target: Target): Attachments
  write(org: OrgState, target: Target, attachments: Attachments, newId: () => Uuid): Partial<OrgState>
  /** For an owner that may set a draft aside while its upload runs: applies the upload's end to those drafts too. */
  updateSetAside?(org: OrgState, target: Target, change: Change): Partial<OrgState>
}

const pictureKinds = new Map<string, PictureKind<UploadTarget>>()
const attachmentKinds = new Map<string, AttachmentKind<UploadTarget>>()

export function definePictureTarget<Kind extends keyof PictureTargets>(
  kind: Kind,
  definition: PictureKind<Address<PictureTargets, Kind>>,
): void {
  definitions.push(['PictureTargets', kind])
  pictureKinds.set(kind, definition as PictureKind<never>)
}

export function defineAttachmentTarget<Kind extends keyof AttachmentTargets>(
  kind: Kind,
  definition: AttachmentKind<Address<AttachmentTargets, Kind>>,
): void {
  definitions.push(['AttachmentTargets', kind])
  attachmentKinds.set(kind, definition as AttachmentKind<never>)
}

export const getOrgId = ([, orgId]: UploadTarget): Uuid => orgId

export function holdsOnePicture([kind]: UploadTarget): boolean {
  return pictureKinds.has(kind)
}

export function uploadsAtOnce([kind]: UploadTarget): boolean {
  return attachmentKinds.get(kind)?.uploadsAtOnce === true
}

export function findSettledEvent(state: State, target: UploadTarget, failure?: ApiFailure): AppEvent | undefined {
  const org = findOrgState(state, getOrgId(target))
  return org && attachmentKinds.get(target[0])?.onPicturesSettled?.(org, target, failure)
}

export function findPicture(state: State, target: UploadTarget): string | null {
  const org = findOrgState(state, getOrgId(target))
  return (org && pictureKinds.get(target[0])?.read(org, target)) || null
}

export function withPicture(state: State, target: UploadTarget, path: string | null): State {
  return updateOrgState(state, getOrgId(target), (org) => pictureKinds.get(target[0])?.write(org, target, path) ?? {})
}

export function findUploadedEvent(target: UploadTarget, path: string): AppEvent | undefined {
  return pictureKinds.get(target[0])?.onUploaded?.(target, path)
}

export function getAttachments(state: State, target: UploadTarget): Attachments {
  const org = findOrgState(state, getOrgId(target))
  return (org && attachmentKinds.get(target[0])?.read(org, target)) ?? { refs: [], libraryImages: [] }
}

export function updateAttachments(
  { state, newId }: { state: State; newId: () => Uuid },
  target: UploadTarget,
  change: (attachments: Attachments) => Partial<Attachments>,
): State {
  const before = getAttachments(state, target)
  const after = { ...before, ...change(before) }
  if (isEqual(before, after)) return state
  const kind = attachmentKinds.get(target[0])
  return updateOrgState(state, getOrgId(target), (org) => kind?.write(org, target, after, newId) ?? {})
}

/** For the end of an upload, which must reach its placeholder or library picture wherever that is by now. */
export function settleAttachments(inputs: { state: State; newId: () => Uuid }, target: UploadTarget, change: Change) {
  const kind = attachmentKinds.get(target[0])
  const state = updateAttachments(inputs, target, change)
  return updateOrgState(state, getOrgId(target), (org) => kind?.updateSetAside?.(org, target, change) ?? {})
}

type Upload = Pick<QueuedUpload, 'target' | 'uploadId'>

export function showsUpload(state: State, { target, uploadId }: Upload): boolean {
  if (holdsOnePicture(target)) return isPlaceholderPath(findPicture(state, target))
  return getAttachments(state, target).refs.some((ref) => findUploadId(ref) === uploadId)
}

/** Until the file is up, a spinner stands in its place. */
export function withPlaceholder(inputs: { state: State; newId: () => Uuid }, { target, uploadId }: Upload): State {
  if (holdsOnePicture(target)) return withPicture(inputs.state, target, placeholderPath)
  return updateAttachments(inputs, target, ({ refs }) => ({ refs: addPlaceholder(refs, uploadId) }))
}

/** Saved drafts and editors hold no placeholders. What was going up then goes on, and has to be seen again. */
export function withPlaceholders(state: State): State {
  return Object.values(state.orgStates)
    .flatMap(({ uploadQueue }) => uploadQueue)
    .filter((upload) => !showsUpload(state, upload))
    .reduce((shown, upload) => withPlaceholder({ state: shown, newId: newUuid }, upload), state)
}

/** Nothing can be sent while this holds. */
export function isUploading({ refs, libraryImages }: Attachments): boolean {
  return hasPlaceholder(refs) || libraryImages.some((image) => image.state === 'uploading')
}

/** Then 'multi-image-upload/upload-images' must come before the sending. */
export function hasImagesToUpload({ libraryImages }: Attachments): boolean {
  return libraryImages.some((image) => image.fileUrl && !image.remotePath)
}

/** What goes to the service: the finished references, then the library pictures that have been uploaded. */
export function getRefsToSend({ refs, libraryImages }: Attachments): MediaRef[] {
  const uploaded = libraryImages.flatMap(({ remotePath: path, aspectRatio }) => {
    const type = path && findMediaType(path)
    return type ? [withAspectRatio({ type, path }, aspectRatio)] : []
  })
  return uploaded.reduce(addRef, removePlaceholders(refs)).map(withoutLocalThumbnail)
}
